// Lo que comparten las medidas.

export interface Medida {
  nombre: string;
  valor: number;
  limite: number;
  unidad: string;
}

export const enMedio = (valores: readonly number[]): number =>
  valores.toSorted((a, b) => a - b)[valores.length >> 1]!;
