// Comparar textos a la manera del suplente: por las palabras que comparten.

/** Las que distinguen a un texto, sin acentos y por su raíz: «bancos» y «bancaria» son lo mismo. */
export const raices = (texto: string): string[] =>
  (
    texto
      .normalize('NFKD')
      .replace(/\p{M}/gu, '')
      .toLowerCase()
      .match(/[a-z]{4,}/g) ?? []
  ).map(palabra => palabra.slice(0, 4));

/** Las raíces y las cifras de un texto: para hallar de qué renglón se habla. */
const senas = (texto: string): Set<string> =>
  new Set([...raices(texto), ...(texto.match(/\d[\d,.]*\d/g) ?? [])]);

/** Lo que más se parece a un texto, en un renglón o en dos seguidos; null si no comparten nada claro. */
export function renglonParecido(documento: string, texto: string): string | null {
  const suyas = senas(texto);
  const parecido = (renglon: string) => [...senas(renglon)].filter(una => suyas.has(una)).length;
  const renglones = documento.split('\n').map(renglon => renglon.replace(/\s+/g, ' ').trim());
  // Una frase puede seguir en el renglón de abajo; una tabla, no.
  const dobles = renglones
    .slice(1)
    .map((renglon, i) => `${renglones[i]} ${renglon}`.trim())
    .filter(doble => !doble.includes('|'));
  // De dos que dicen lo mismo, el más corto.
  const mejor = [...renglones, ...dobles].toSorted(
    (a, b) => parecido(b) - parecido(a) || a.length - b.length,
  )[0];
  return mejor && parecido(mejor) >= 2 ? mejor : null;
}
