// «Mientras no estabas»: lo que pasó en una auditoría desde que la persona la dejó.
import type { Tono } from '../../../cimientos/panel/comun/estados.ts';

/** Una cosa que pasó, con los papeles a los que les pasó. */
export interface Parte {
  tono: Tono;
  texto: string;
  /** Qué hacer con eso. */
  que?: string;
  papeles: readonly string[];
  /** A alguien le toca algo: con el legajo cerrado ya no es cierto. */
  leToca?: true;
  /** La nota donde se lee entero lo que aquí se acorta. */
  entero?: string;
  /** La falla de la que habla: se puede ver lo que se mandó. */
  falla?: { clave: string; pendiente: boolean; noSalio: boolean };
}

export interface MientrasNoEstabas {
  /** Horas enteras que estuvo fuera; null si no se fue. */
  horas: number | null;
  partes: readonly Parte[];
  /** Lo que se fue de la semana de Claude; null si no se midió en la misma semana. */
  gasto: string | null;
  /** Lo que la aplicación hizo por su cuenta, en una frase cada cosa. */
  hechos?: readonly string[];
  /** Nadie se fue: sólo hay lo de las otras compus de la auditoría, o fallas que halló el asistente. */
  solo?: 'equipo' | 'fallas';
}

export interface DeMientras {
  mientras: MientrasNoEstabas | null;
}
