// Lo que se saca del alta de una auditoría.
import { esRegistro } from './formas.ts';
import type { Alta } from './registros.ts';

/** El que casi todos auditan: de enero a junio, el año que acaba de cerrar; después, el que corre. */
export const ejercicioPropuesto = (hoy = new Date()): string =>
  String(hoy.getFullYear() - (hoy.getMonth() < 6 ? 1 : 0));

/** Sus ejercicios, del más viejo al más nuevo. */
export const ejerciciosDe = (alta: Alta | null): string[] =>
  Object.keys(alta?.ejercicios ?? {}).sort();

/** El que se ve: el que alguien escogió en esta compu o, si no, el último. */
export function anoEnVista(alta: Alta | null, escogido: string | null = null): string | null {
  const suyos = ejerciciosDe(alta);
  return escogido !== null && suyos.includes(escogido) ? escogido : (suyos.at(-1) ?? null);
}

/** Cómo se llama su legajo en la carpeta del equipo. */
export const nombreDelLegajo = (alta: Alta | null, ejercicio: string): string =>
  ['Legajo', ejercicio, alta?.ejercicios?.[ejercicio]?.legajo_de, '(Varemo)']
    .filter(Boolean)
    .join(' ');

/** Lo que dice el avance de un ejercicio: si su legajo sigue abierto, o alguien abrió un cambio después de cerrarlo. */
export function seTrabaja(suyo: unknown): boolean {
  const legajo = esRegistro(suyo) && esRegistro(suyo.legajo) ? suyo.legajo : {};
  const cambios = Array.isArray(legajo.cambios) ? legajo.cambios : [];
  return !legajo.cerrado || cambios.some(uno => esRegistro(uno) && uno.estado === 'abierto');
}
