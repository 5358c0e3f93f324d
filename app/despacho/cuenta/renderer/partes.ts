// Las partes de "Tu cuenta" las hace cada tema; la hoja las pone en su lugar.
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';
import type { ClaveDeParte, Cuenta } from '../comun/vista.ts';

/** Sin nada que enseñarle a esta persona contesta algo vacío, y la parte no sale. */
type Armar = (vista: Cuenta) => HTMLElement | null | undefined | false | '';

const { vecinos, poner } = vecindad<Record<ClaveDeParte, Armar>>();
export const ponerPartes = poner;

export const hayParte = (clave: ClaveDeParte): boolean => Boolean(vecinos[clave]);

export const armarPartes = (claves: readonly ClaveDeParte[], vista: Cuenta): HTMLElement[] =>
  claves.map(clave => vecinos[clave]?.(vista)).filter(parte => !!parte);
