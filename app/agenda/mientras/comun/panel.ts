// «Mientras no estabas»: lo que pasó en una auditoría desde que la persona la dejó.
import type { Pastilla, Tono } from '../../../cimientos/panel/comun/estados.ts';

/** Una cosa que pasó, con los papeles a los que les pasó. */
export interface Parte {
  tono: Tono;
  texto: string;
  papeles: readonly string[];
}

export interface MientrasNoEstabas {
  /** Horas enteras que estuvo fuera; null si sólo hay lo que hizo la aplicación. */
  horas: number | null;
  partes: readonly Parte[];
  /** Lo que la espera ahora. */
  espera: readonly Pastilla[];
  /** Lo que se fue de la semana de Claude; null si no se midió en la misma semana. */
  gasto: string | null;
  /** Lo que la aplicación hizo por su cuenta, en una frase cada cosa. */
  hechos?: readonly string[];
}

export interface DeMientras {
  mientras: MientrasNoEstabas | null;
}
