/** Una regla de texto: lo que no es un texto sale como entró. */
export const regla =
  (cambiar: (texto: string) => string) =>
  <T>(valor: T) =>
    (typeof valor === 'string' ? cambiar(valor) : valor) as T extends string ? string : T;

/**
 * Letras y números de cualquier escritura, para una clase de caracteres. Son pocos rangos porque
 * `\p{L}` hace que armar cada expresión cueste milisegundos.
 */
export const LETRA = 'a-zA-Z0-9ªºÀ-ÖØ-öø-\u1fff\u2c00-\u2dff\u3040-\ud7ff';

/** Cuántas veces está la marca en el texto. */
export function veces(texto: string, marca: string): number {
  let cuenta = 0;
  for (let i = texto.indexOf(marca); i >= 0; i = texto.indexOf(marca, i + marca.length)) cuenta++;
  return cuenta;
}
