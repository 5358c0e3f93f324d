// Lo que el calendario toma de otras pantallas.

import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

export interface VecinosDelCalendario {
  /** La persona confirmó su independencia: lo que eso esperaba de ella se pone al día. */
  alConfirmarIndependencia(): unknown;
  /** Abre las amenazas del despacho, donde se deciden. */
  decidirAmenazas(): unknown;
  /** El año que se puede seguir de una ya cerrada, y cómo se empieza. */
  anoQueSigue(trabajo: Trabajo, ejercicio: string): string | null;
  seguirConSuAno(trabajo: Trabajo, ejercicio: string): unknown;
}

export const { vecinos: vecinosDelCalendario, poner: ponerVecinosDelCalendario } =
  vecindad<VecinosDelCalendario>();
