// Lo que el panel enseña de las preguntas del asistente y de la ficha de la empresa.
import type { EntroALaFicha, Tarjeta } from '../../../asistente/sesiones/comun/tarjeta.ts';
import type { CuentaDeLaFicha, EnLosMapas } from './ficha.ts';

export interface DeLasTarjetas {
  preguntas: Tarjeta[] | null;
  /** Lo más nuevo primero. */
  entraron: EntroALaFicha[] | null;
  ficha: CuentaDeLaFicha | null;
  propuestas: EnLosMapas | null;
}
