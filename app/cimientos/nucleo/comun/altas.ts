// Lo que se saca del alta de una auditoría.
import type { Alta } from './registros.ts';

/** Sus ejercicios, del más viejo al más nuevo. */
export const ejerciciosDe = (alta: Alta | null): string[] =>
  Object.keys(alta?.ejercicios ?? {}).sort();

/** El que se ve: el que alguien escogió en esta compu o, si no, el último. */
export function anoEnVista(alta: Alta | null, escogido: string | null = null): string | null {
  const suyos = ejerciciosDe(alta);
  return escogido !== null && suyos.includes(escogido) ? escogido : (suyos.at(-1) ?? null);
}
