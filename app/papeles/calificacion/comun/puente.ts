// Lo que la página anota de las calificaciones.
import { pide, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

export const calificacion = {
  /** Ya se le pidió al asistente calificar esas corridas de esa auditoría; si no le llegó, se olvida. */
  anotarCalificar: pide<
    (pedido: { trabajo: Trabajo; corridas: readonly string[]; salieron?: boolean }) => boolean
  >('calificar:anotar', { callada: true }),
};
