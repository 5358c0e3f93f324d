// Lo que la página avisa de «Mientras no estabas».
import { pideDe } from '../../../cimientos/puente/comun/tabla.ts';

export const mientras = {
  /** La persona ya leyó lo que pasó en esa auditoría; de lo que la aplicación hizo sola, `hechos`. */
  mientrasEntendido: pideDe<(hechos: readonly string[]) => true>('mientras:entendido'),
};
