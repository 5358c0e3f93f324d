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

/** Las de quien lleva dos, como la del despacho y su laptop, se dicen juntas. */
function cuantasCompus(una: string, todas: readonly string[]): string {
  const n = todas.filter(otra => otra === una).length;
  if (n === 1) return una;
  if (una.startsWith('la compu de ')) return una.replace('la compu', `las ${n} compus`);
  if (una === 'tu otra compu') return `tus otras ${n} compus`;
  return una.startsWith('otra compu')
    ? una.replace('otra compu', `otras ${n} compus`)
    : `${n} compus “${una}”`;
}

/** Una por compu: «la compu de Ana, las 2 de Luis y la de Sol». */
export const enumerarCompus = (compus: readonly string[], juntas = enumerar): string =>
  juntas([...new Set(compus)].map(una => cuantasCompus(una, compus)))
    .replace(/(, | [yo] )la compu de /g, '$1la de ')
    .replace(/(, | [yo] )las (\d+) compus de /g, '$1las $2 de ');
