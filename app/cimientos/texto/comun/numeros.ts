// Los números de una versión, «2.1.300»: se comparan como números, nunca como texto.

type Partes = readonly [number, number, number];

/** Null si no son tres números de una a cuatro cifras. */
export function partes(version: unknown): Partes | null {
  const hallada = /^\s*(\d{1,4})\.(\d{1,4})\.(\d{1,4})\s*$/.exec(String(version ?? ''));
  return hallada && [Number(hallada[1]), Number(hallada[2]), Number(hallada[3])];
}

/** Negativo si la primera es más vieja; null si alguna no es una versión. */
export function comparar(una: unknown, otra: unknown): -1 | 0 | 1 | null {
  const [a, b] = [partes(una), partes(otra)];
  if (!a || !b) return null;
  for (const i of [0, 1, 2] as const) if (a[i] !== b[i]) return a[i] < b[i] ? -1 : 1;
  return 0;
}
