// Lo que la página pide para dar de alta una auditoría, y sobre las del despacho.

import type {
  AltaCheck,
  AltaForm,
  DuenoDeCarpeta,
  FirmAuditRow,
  LoQueTrajo,
  PonerSocio,
  RespuestaNombre,
  Rol,
  SinSocio,
} from '../../../cimientos/nucleo/comun/alta.ts';
import { avisa, pide, pideDe } from '../../../cimientos/puente/comun/tabla.ts';

export const auditorias = {
  /** Null es que el programa de altas no contestó. */
  revisarAlta: pide<(alta: AltaForm) => AltaCheck | null>('alta:revisar', { callada: true }),
  elegirCarpeta: pide<(titulo: string, inicio?: string) => string | null>('alta:elegir'),
  guardarAlta: pide<(alta: AltaForm) => AltaCheck | null>('alta:guardar'),
  /** Por dónde va el guardado, en una frase. */
  alPasoAlta: avisa<string>('alta:paso'),
  pareceCarpeta: pide<(ruta: string) => DuenoDeCarpeta>('alta:parece'),
};

export const deAntes = {
  /** De quién era lo copiado de una carpeta que se cambió: lo de otro cliente se borra. */
  copiaDeAntes:
    pideDe<(pedido: { rol: Rol; deOtro: boolean }) => { ok: true } | { error: string }>(
      'carpeta:de-antes',
    ),
};

export const despacho = {
  /** Las que llevan sus compus y las de ésta, en una sola lista. `forzar`: sin lo que ya se sabía. */
  auditoriasDelDespacho: pide<(forzar?: boolean) => FirmAuditRow[]>('despacho:auditorias'),
};

export const equipo = {
  /** Trae a esa auditoría lo que ya decidió su equipo. */
  traerEquipo: pideDe<() => LoQueTrajo>('equipo:traer'),
  renombrarAuditoria: pideDe<(pedido: { nuevo: string }) => RespuestaNombre>('auditoria:renombrar'),
  /** Sale de la lista de esta compu el año que se pide; sus archivos se quedan. */
  quitarAno: pideDe<() => { ok: true } | { error: string }>('auditoria:quitar-ano'),
  /** Otra compu le cambió el nombre a la auditoría abierta. */
  alNombreAuditoria: avisa<{ de: string; ahora: string }>('auditoria:nombre'),
  sinSocio: pide<() => SinSocio>('auditorias:sin-socio'),
  ponerSocioFirma:
    pide<
      (
        pedido: PonerSocio,
      ) => { ok: true; socio: { persona_id: string; nombre: string } } | { error: string }
    >('auditoria:poner-socio'),
};
