// Lo que la página avisa de «Mientras no estabas».
import { pide } from '../../../cimientos/puente/comun/tabla.ts';

export const mientras = {
  /** La persona ya leyó lo que pasó en esa auditoría. */
  mientrasEntendido: pide<(trabajo: string) => true>('mientras:entendido'),
};
