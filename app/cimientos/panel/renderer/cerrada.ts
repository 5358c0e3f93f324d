// Con el legajo cerrado, y sin un cambio abierto, de la auditoría ya no se decide ni se hace nada: tampoco se ofrece.
import { visor } from './visor.ts';

export function yaCerrada(): boolean {
  const { cerrado, cambio } = visor?.fechas?.legajo ?? {};
  return Boolean(cerrado && !cambio);
}
