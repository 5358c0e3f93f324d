// Varias cosas en una frase: «Ana, Luis e Irene».
import { sinAcentos } from './orden.ts';

/** «e» antes de lo que suena a i; «hielo» y «hiato» no suenan así. */
const conjuncion = (siguiente: string): string =>
  /^[^\p{L}\p{N}]*(?:i|hi(?![aeiou]))/u.test(sinAcentos(siguiente)) ? 'e' : 'y';

export function enumerar(cosas: readonly string[]): string {
  const ultima = cosas.at(-1) ?? '';
  if (cosas.length < 2) return ultima;
  return `${cosas.slice(0, -1).join(', ')} ${conjuncion(ultima)} ${ultima}`;
}
