// Cómo empieza y acaba una frase que se junta de partes.

/** Con su punto final; la que ya acaba en otro signo (`otros` dice cuáles más) se queda como está, y una vacía, vacía. */
export function conPunto(frase: string, otros = ''): string {
  const limpia = frase.trim();
  return !limpia || `.!?${otros}`.includes(limpia.at(-1)!) ? limpia : `${limpia}.`;
}

/** Para seguir después de ella. */
export const sinPunto = (frase: string): string => frase.trim().replace(/[.\s]+$/, '');

/** Para seguir dentro de otra frase: «ISR diferido», «2 papeles» y «Julián Ortega» se quedan como están. */
export const seguida = (frase: string): string =>
  /^.(?:[\p{Lu}\d]|\p{Ll}+ \p{Lu}\p{Ll})/u.test(frase)
    ? frase
    : frase.charAt(0).toLowerCase() + frase.slice(1);
