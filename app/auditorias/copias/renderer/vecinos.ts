// Lo que la preparación de las carpetas les pide a otros temas sin conocerlos; sin ellos, sigue igual.
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

export interface VecinosDeLasCopias {
  /** Trae lo que el equipo ya decidió en otra compu; contesta qué trajo, o null si nada. */
  traerDecisiones(trabajo: Trabajo): Promise<string | null>;
  /** La caja con que esta compu se conecta al OneDrive del despacho, o null si no hace falta. */
  conectarOneDrive(): HTMLElement | null;
}

export const { vecinos: vecinosDeLasCopias, poner: ponerVecinosDeLasCopias } =
  vecindad<VecinosDeLasCopias>();
