// Lo que la página pide sobre las auditorías de esta compu.
import { avisa, pide } from '../../puente/comun/tabla.ts';
import type { AuditoriaAbierta, ListaDeAuditorias } from './registros.ts';

export const nucleo = {
  auditoria: pide<() => AuditoriaAbierta | null>('auditoria:abierta', { callada: true }),
  auditorias: pide<() => ListaDeAuditorias>('auditoria:lista', { callada: true }),
  cambiarAuditoria: pide<(trabajo: string) => { ok: boolean; error?: string }>('auditoria:cambiar'),
  quitarAuditoria: pide<(trabajo: string) => ListaDeAuditorias>('auditoria:quitar'),
  abrirAuditoria: pide<(reemplaza?: string) => { ok: boolean; error?: string }>('auditoria:abrir'),
  soltarAuditoria: pide<() => true>('auditoria:soltar'),
  carpeta: pide<() => string | null>('auditoria:carpeta', { callada: true }),
  alAuditorias: avisa('auditorias:cambio'),
};
