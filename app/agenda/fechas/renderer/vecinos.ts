// Lo que el calendario toma de otras pantallas.
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';

export interface VecinosDelCalendario {
  /** La persona confirmó su independencia: lo que eso esperaba de ella se pone al día. */
  alConfirmarIndependencia(): unknown;
  /** Abre las amenazas del despacho, donde se deciden. */
  decidirAmenazas(): unknown;
}

export const { vecinos: vecinosDelCalendario, poner: ponerVecinosDelCalendario } =
  vecindad<VecinosDelCalendario>();
