// Lo que la página pide para enseñar cuánto puede hacer el equipo.
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { CapacityView } from './vista.ts';

export const capacidad = {
  /** Null si no se pudo saber. */
  capacidad: pide<() => CapacityView | { error: string } | null>('capacidad:leer'),
};
