// Lo que contestan las pláticas aparte mientras la aplicación se fotografía.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { ClarificationEntry, MensajeDeAclaracion } from '../comun/aclaraciones.ts';
import type { aclaraciones } from '../comun/puente_aclaraciones.ts';

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  /** La que ya había, con lo que se dijo en ella. */
  platica: null as { entrada: ClarificationEntry; dichos: MensajeDeAclaracion[] } | null,
};

export const ejemplo: Respuestas<typeof aclaraciones> = {
  aclaraciones: () => (foto.platica ? [foto.platica.entrada] : []),
  historialAclaracion: () => foto.platica?.dichos ?? [],
  abrirAclaracion: () => foto.platica?.entrada ?? null,
  enviarAclaracion: () => foto.platica !== null,
  cerrarAclaracion: () => true,
  abrirPlaticaDistancia: () => foto.platica?.entrada ?? null,
  limpiarPlaticaDistancia: () => true,
  limpiarAclaracion: () => null,
};
