// Lo que se contesta de las auditorías del despacho mientras la aplicación se fotografía.

import type {
  DuenoDeCarpeta,
  EquipoLleva,
  FirmAuditRow,
  PonerSocio,
  SinSocio,
  TeamNoteCheck,
} from '../../../cimientos/nucleo/comun/alta.ts';
import { foto as deLaLista } from '../../../cimientos/nucleo/principal/ejemplo.ts';
import type { onedrive } from '../../../cimientos/onedrive/comun/puente.ts';
import { lineaDeWindows } from '../../../cimientos/onedrive/principal/cuentas.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { filasDelDespacho } from '../comun/despacho.ts';
import type { auditorias, deAntes, despacho, equipo } from '../comun/puente.ts';
import { deLaCompu } from './conocidas.ts';
import { SIN_RESPUESTA } from './firma.ts';

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  /** Las que llevan las demás compus; las de ésta son las de la barra lateral. */
  delDespacho: [] as FirmAuditRow[],
  /** La del equipo que parece estar en OneDrive. */
  equipo: null as string | null,
  /** Lo que se halla en ella, o lo que tarda en saberse. */
  nota: { estado: 'ok' } as TeamNoteCheck | Promise<TeamNoteCheck>,
  /** Las que ya lleva el equipo en la carpeta que se escogió. */
  lleva: [] as EquipoLleva[],
  /** Lo que tarda en guardarse un alta. */
  guardando: null as Promise<void> | null,
  /** Por qué el cambio de nombre espera. */
  ocupada: null as 'asistente' | 'papel' | null,
  /** La que escoge la persona en el elegidor del sistema, que aquí no se abre. */
  elegida: null as string | null,
  /** De quién son las facturas de la carpeta del cliente. */
  parece: { sabe: false, total: 0 } as DuenoDeCarpeta,
  /** Las que no dicen qué socio las firma. */
  sinFirma: [] as SinSocio['locales'],
  sinFirmaAlla: [] as SinSocio['otras'],
  /** A quién se puso, y si la nube contesta al ponerlo. */
  firmas: [] as PonerSocio[],
  sinNube: false,
};

export const ejemplo: Respuestas<
  Pick<typeof auditorias, 'elegirCarpeta' | 'pareceCarpeta'> &
    typeof deAntes &
    typeof despacho &
    typeof equipo &
    typeof onedrive
> = {
  copiaDeAntes: () => ({ ok: true }),
  elegirCarpeta: () => foto.elegida,
  pareceCarpeta: () => foto.parece,
  auditoriasDelDespacho: () => filasDelDespacho(foto.delDespacho, deLaCompu(deLaLista.otras), 2026),
  cuentasOneDrive: () =>
    lineaDeWindows([
      { correo: 'laura@despacho-ejemplo.mx', tipo: 'trabajo' },
      { correo: 'laura.ejemplo@correo.mx', tipo: 'personal' },
    ]),
  traerEquipo: () => ({
    ok: true,
    de: ['Laura Medina'],
    traido: ['preparacion', 'visitas', 'alcance', 'materialidad'],
    archivos: ['ANCLAJE_2026.md'],
    texto:
      'Traje de Laura Medina: la preparación, las visitas y su periodo, el alcance y la materialidad.',
  }),
  renombrarAuditoria: ({ nuevo }) =>
    foto.ocupada
      ? { ocupada: true, por: foto.ocupada, papeles: ['Revisión de bancos'] }
      : { ok: true, cambio: true, antes: 'Comercial Muestra', ahora: nuevo.trim() },
  quitarAno: () => ({ ok: true }),
  sinSocio: () => ({ locales: foto.sinFirma, otras: foto.sinFirmaAlla, decide: true }),
  ponerSocioFirma(pedido) {
    if (foto.sinNube) return { error: SIN_RESPUESTA };
    foto.firmas = [...foto.firmas, pedido as PonerSocio];
    return { ok: true, socio: { persona_id: pedido.persona, nombre: 'Laura Medina' } };
  },
  deQuienEsCarpeta: rutas => Object.fromEntries(rutas.map(ruta => [ruta, null])),
  carpetaDelEquipo: () => foto.equipo,
};
