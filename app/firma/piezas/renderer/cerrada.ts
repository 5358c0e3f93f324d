// Con el legajo cerrado, y sin un cambio abierto, de la firma ya no se decide nada: tampoco se ofrece.
import { visor } from '../../../cimientos/panel/renderer/visor.ts';

export function yaCerrada(): boolean {
  const { cerrado, cambio } = visor?.fechas?.legajo ?? {};
  return Boolean(cerrado && !cambio);
}
