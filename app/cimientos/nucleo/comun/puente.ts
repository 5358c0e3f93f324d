// Lo que la página pide sobre las auditorías de esta compu.
import { avisa, pide, type Trabajo } from '../../puente/comun/tabla.ts';
import type { AuditoriaAbierta, ListaDeAuditorias } from './registros.ts';

export const nucleo = {
  auditoria: pide<() => AuditoriaAbierta | null>('auditoria:abierta', { callada: true }),
  auditorias: pide<() => ListaDeAuditorias<Trabajo>>('auditoria:lista', { callada: true }),
  cambiarAuditoria:
    pide<(trabajo: Trabajo) => { ok: boolean; error?: string }>('auditoria:cambiar'),
  quitarAuditoria: pide<(trabajo: Trabajo) => ListaDeAuditorias<Trabajo>>('auditoria:quitar'),
  /** Contesta la que abrió y, si es la que se movió, la carpeta donde estaba. */
  abrirAuditoria:
    pide<(reemplaza?: Trabajo) => { trabajo?: Trabajo; deAntes?: string; error?: string }>(
      'auditoria:abrir',
    ),
  soltarAuditoria: pide<() => true>('auditoria:soltar'),
  carpeta: pide<() => string | null>('auditoria:carpeta', { callada: true }),
  alAuditorias: avisa('auditorias:cambio'),
};
