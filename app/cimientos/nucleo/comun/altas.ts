// Lo que se saca del alta de una auditoría.
import type { Alta } from './registros.ts';

/** Sus ejercicios, del más viejo al más nuevo. */
export const ejerciciosDe = (alta: Alta | null): string[] =>
  Object.keys(alta?.ejercicios ?? {}).sort();

export const ultimoEjercicio = (alta: Alta | null): string | null =>
  ejerciciosDe(alta).at(-1) ?? null;
