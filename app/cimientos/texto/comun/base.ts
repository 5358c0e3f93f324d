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

/** El principio de un texto, sin medio emoji al final: con uno, el asistente ya no lee nada. */
export const recortar = (texto: string, largo: number): string =>
  texto.slice(0, largo).replace(/[\ud800-\udbff]$/, '');

/** Lo que alcanza para saber cuál es. */
export const comoEmpieza = (texto: string, largo: number): string =>
  texto.length > largo ? `${recortar(texto, largo).trimEnd()}…` : texto;

/** Cambia un texto sin tocar lo que halla `intacto`, que mientras es sólo un hueco. */
export function alrededor(
  texto: string,
  intacto: RegExp,
  hueco: string,
  cambiar: (texto: string) => string,
): string {
  const guardados: string[] = [];
  const conHuecos = texto.replace(intacto, hallado => {
    guardados.push(hallado);
    return hueco;
  });
  let i = 0;
  return cambiar(conHuecos).replaceAll(hueco, () => guardados[i++] ?? '');
}

/** Cuántas veces está la marca en el texto. */
export function veces(texto: string, marca: string): number {
  let cuenta = 0;
  for (let i = texto.indexOf(marca); i >= 0; i = texto.indexOf(marca, i + marca.length)) cuenta++;
  return cuenta;
}
