// Lo que alguien acepta con un clic se lee entero y como está escrito, donde sea que lo acepte: lo que se plegara, se acortara o
// se dijera de otro modo, lo aceptaría sin leerlo.
import { type LibrosQueFaltan, porVerificar } from './citas.ts';
import { sinCorridas } from './corridas.ts';

/** Las marcas de negritas y de código; lo que llevan adentro se queda. */
const MARCAS = /\*\*([^*\n]+)\*\*|`([^`\n]+)`/g;

/** Sus pedazos, en su orden. */
export function partesDe(texto: string): { texto: string; fuerte: boolean }[] {
  const partes: { texto: string; fuerte: boolean }[] = [];
  let desde = 0;
  for (const { 0: todo, 1: fuerte, 2: codigo, index } of texto.matchAll(MARCAS)) {
    partes.push({ texto: texto.slice(desde, index), fuerte: false });
    partes.push({ texto: fuerte ?? codigo ?? '', fuerte: fuerte !== undefined });
    desde = index + todo.length;
  }
  return [...partes, { texto: texto.slice(desde), fuerte: false }].filter(uno => uno.texto);
}

/** Para ponerlo dentro de una frase; `faltan`, para decir qué cita nadie ha comprobado. */
export const loQueSeAcepta = (texto?: string | null, faltan?: Partial<LibrosQueFaltan>): string =>
  partesDe(porVerificar(texto, faltan).texto)
    .map(uno => uno.texto)
    .join('')
    .trim();

/** La clase de quien lo lleva, si las reglas de la página le quitarían algo: lo que va pegado al número de una corrida. */
export const sinTocar = (texto: string): string => (sinCorridas(texto) === texto ? '' : 'tal-cual');
