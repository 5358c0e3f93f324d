// Cómo empieza y acaba una frase que se junta de partes.

/** Para seguir después de ella. */
export const sinPunto = (frase: string): string => frase.trim().replace(/(?<![.\s])[.\s]+$/, '');

/** Con su punto final; la que ya acaba en otro signo (`otros` dice cuáles más) se queda como está, y una vacía, vacía. */
export function conPunto(frase: string, otros = ''): string {
  const sin = sinPunto(frase);
  return !sin || `!?…${otros}`.includes(sin.at(-1)!) ? sin : `${sin}.`;
}

/** Para seguir dentro de otra frase: «ISR diferido», «2 papeles» y «Julián Ortega» se quedan como están. */
export const seguida = (frase: string): string =>
  /^.(?:[\p{Lu}\d]|\p{Ll}+ \p{Lu}\p{Ll})/u.test(frase)
    ? frase
    : frase.charAt(0).toLowerCase() + frase.slice(1);
