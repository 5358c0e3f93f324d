// Lo que la página anota de las calificaciones.
import { pide, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

export const calificacion = {
  /** Ya se le pidió al asistente calificar esas corridas de esa auditoría. */
  anotarCalificar: pide<(pedido: { trabajo: Trabajo; corridas: readonly string[] }) => boolean>(
    'calificar:anotar',
    { callada: true },
  ),
};
