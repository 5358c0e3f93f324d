// Un papel se aprueba con sus pendientes abiertos sólo si quien lo aprueba los vio y dice por qué.
import { esRazon } from '../../../cimientos/preguntas/comun/porque.ts';

export const cuantosAbiertos = (n: number): string =>
  n === 1 ? 'un pendiente abierto' : `${n} pendientes abiertos`;

/** Lo que se le dice a quien no ha escrito por qué lo aprueba así; null si no hace falta. */
export const faltaPorQue = (n: number, nota: string): string | null =>
  n === 0 || esRazon(nota)
    ? null
    : `Tiene ${cuantosAbiertos(n)}: escribe en tu nota, en una línea, por qué lo apruebas así.`;
