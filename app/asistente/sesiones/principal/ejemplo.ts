// Lo que contesta este tema mientras la aplicación se fotografía: ni lee ni cierra nada de verdad.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type {
  ClarificationEntry,
  MensajeDeAclaracion,
} from '../../../dudas/platicas/comun/aclaraciones.ts';
import type { aclaraciones } from '../../../dudas/platicas/comun/puente_aclaraciones.ts';
import type { sesiones } from '../comun/puente.ts';
import type { AntesDeCambiar } from '../comun/registros.ts';

export const NADIE_TRABAJA: AntesDeCambiar = {
  trabaja: false,
  lleno: false,
  detras: [],
  aqui: '',
  gb: 8,
  maximo: 1,
};

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  antes: NADIE_TRABAJA,
  /** La plática aparte que ya había, con lo que se dijo en ella. */
  platica: null as { entrada: ClarificationEntry; dichos: MensajeDeAclaracion[] } | null,
};

export const aclaracionesDeEjemplo: Respuestas<typeof aclaraciones> = {
  aclaraciones: () => (foto.platica ? [foto.platica.entrada] : []),
  historialAclaracion: () => foto.platica?.dichos ?? [],
  abrirAclaracion: () => foto.platica?.entrada ?? null,
  enviarAclaracion: () => false,
  cerrarAclaracion: () => true,
  limpiarAclaracion: () => null,
};

export const ejemplo: Pick<
  Respuestas<typeof sesiones>,
  | 'chatGuardado'
  | 'loEscrito'
  | 'guardarEscrito'
  | 'anotarTarjeta'
  | 'antesDeCambiar'
  | 'detenerParaCambiar'
  | 'elegirArchivos'
> = {
  chatGuardado: () => null,
  loEscrito: () => null,
  guardarEscrito: () => false,
  anotarTarjeta: () => false,
  antesDeCambiar: () => foto.antes,
  detenerParaCambiar: () => true,
  elegirArchivos: () => [],
};
