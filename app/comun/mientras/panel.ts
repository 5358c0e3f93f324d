// «Mientras no estabas»: lo que pasó en una auditoría desde que la persona la dejó.
import type { Pastilla, Tono } from '../panel/estados.ts';

/** Una cosa que pasó, con los papeles a los que les pasó. */
export interface Parte {
  tono: Tono;
  texto: string;
  papeles: readonly string[];
}

export interface MientrasNoEstabas {
  /** Horas enteras que estuvo fuera. */
  horas: number;
  partes: readonly Parte[];
  /** Lo que la espera ahora. */
  espera: readonly Pastilla[];
  /** Lo que se fue de la semana de Claude; null si no se midió en la misma semana. */
  gasto: string | null;
}

export interface DeMientras {
  mientras: MientrasNoEstabas | null;
}
