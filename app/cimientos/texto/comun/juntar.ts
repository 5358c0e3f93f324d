// Varias cosas dichas en una frase: «Ana, Luis e Irene».
import { sinAcentos } from './orden.ts';

/** Con «e» antes de lo que suena a i; «hielo» y «hiato» no suenan así. */
const SUENA_A_I = /^[^a-z0-9]*(?:i|hi(?![aeou]))/i;

export function juntar(cosas: readonly string[]): string {
  const ultima = cosas.at(-1) ?? '';
  if (cosas.length < 2) return ultima;
  const y = SUENA_A_I.test(sinAcentos(ultima)) ? 'e' : 'y';
  return `${cosas.slice(0, -1).join(', ')} ${y} ${ultima}`;
}
