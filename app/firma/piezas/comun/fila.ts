// Lo que comparten los renglones de lo que se revisó: cada uno de su papel, con su pastilla y lo que dice.

/** La etiqueta y lo que dice; sin etiqueta, sólo lo que dice. */
export type Renglon = readonly [etiqueta: string, texto: string];

export type Tono = '' | 'listo' | 'espera' | 'azul' | 'rojo';

/** Con qué color y qué palabra se ve cada estado. */
export type Estados = Readonly<Record<string, readonly [tono: Tono, chip: string]>>;

export interface Fila {
  tono: Tono;
  chip: string;
  renglones: readonly Renglon[];
  nota: string | null;
}

/** Un documento que cita, como se ve en un explorador de archivos. */
export interface Fuente {
  /** El de su archivo, entero. */
  nombre: string;
  /** De qué carpeta es y qué es, o en qué parte de él. */
  lugar: string;
  /** Vacío si no se ve de ningún color. */
  tono: Tono;
}

export type Registro = Readonly<Record<string, unknown>>;

export const texto = (valor: unknown): string => (typeof valor === 'string' ? valor.trim() : '');
export const numero = (valor: unknown): number =>
  typeof valor === 'number' && Number.isFinite(valor) ? valor : 0;
