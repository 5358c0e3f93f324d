/** Una pastilla de color: lo que dice y la palabra de su tono (vacía, gris). */
export interface Pill {
  texto: string | number;
  tono?: string;
}

/** Lo que dice la cabeza de un aviso mientras está plegado. */
export interface CabezaAviso {
  titulo: string;
  pastillas?: readonly Pill[] | null;
}

/**
 * «Lo tuyo como encargado · 1 de 6» en sus tres trozos: lo principal, lo que se calla cuando la
 * barra no alcanza y el resto. Otro texto queda entero en el primero.
 */
export function trozosDeLoTuyo(texto: string): [string, string, string] {
  const trozos = /^(Lo tuyo)( (?:como|en|al) .*?)( · .*)?$/.exec(texto);
  return trozos ? [trozos[1]!, trozos[2]!, trozos[3] ?? ''] : [texto, '', ''];
}
