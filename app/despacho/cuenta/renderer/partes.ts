// Las partes de "Tu cuenta" las hace cada tema; la hoja las pone en su lugar:
//
//   ofrecerParte('celular', vista => vista.celularTexto && parteHoja('Tu celular', 'celular', …));
import type { ClaveDeParte, Cuenta } from '../comun/vista.ts';

/** Sin nada que enseñarle a esta persona contesta algo vacío, y la parte no sale. */
type Armar = (vista: Cuenta) => HTMLElement | null | undefined | false | '';

const ofrecidas = new Map<ClaveDeParte, Armar>();

export const ofrecerParte = (clave: ClaveDeParte, armar: Armar): void =>
  void ofrecidas.set(clave, armar);

export const hayParte = (clave: ClaveDeParte): boolean => ofrecidas.has(clave);

export const armarPartes = (claves: readonly ClaveDeParte[], vista: Cuenta): HTMLElement[] =>
  claves.map(clave => ofrecidas.get(clave)?.(vista)).filter(parte => !!parte);
