// Varias cosas en una frase: «Ana, Luis e Irene».
import { sinAcentos } from './orden.ts';

/** «e» antes de lo que suena a i; «hielo» y «hiato» no suenan así. */
const conjuncion = (siguiente: string): string =>
  /^[^\p{L}\p{N}]*(?:i|hi(?![aeiou]))/u.test(sinAcentos(siguiente)) ? 'e' : 'y';

/** «u» antes de lo que suena a o. */
const disyuncion = (siguiente: string): string =>
  /^[^\p{L}\p{N}]*h?o/u.test(sinAcentos(siguiente)) ? 'u' : 'o';

function juntar(cosas: readonly string[], con: (siguiente: string) => string): string {
  const ultima = cosas.at(-1) ?? '';
  if (cosas.length < 2) return ultima;
  return `${cosas.slice(0, -1).join(', ')} ${con(ultima)} ${ultima}`;
}

export const enumerar = (cosas: readonly string[]): string => juntar(cosas, conjuncion);

/** «Ana, Luis u Óscar». */
export const cualquieraDe = (cosas: readonly string[]): string => juntar(cosas, disyuncion);
