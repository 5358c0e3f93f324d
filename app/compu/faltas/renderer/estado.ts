// Lo que la página sabe de esta compu mientras viva.

import type { Vista } from '../../../cimientos/marco/renderer/vistas.ts';
import type { ComputerCheck, ComputerFault } from '../comun/revision.ts';

export const compu = {
  /** La última revisión. */
  ultima: null as ComputerCheck | null,
  /** A dónde se regresa de lo que se abrió desde el aviso de arriba. */
  volverA: null as Vista | null,
};

/** No le falta nada: hay una sola cosa, y sólo conviene arreglarla. */
export const soloAvisa = (faltas: readonly ComputerFault[]): boolean =>
  faltas.length === 1 && faltas[0]!.aviso;

export function tituloCompu(faltas: readonly ComputerFault[]): string {
  if (soloAvisa(faltas)) return faltas[0]!.titulo;
  return faltas.length > 1 ? 'A tu compu le faltan algunas cosas' : 'A tu compu le falta algo';
}
