// Con el legajo cerrado, y sin un cambio abierto, de la auditoría ya no se decide ni se hace nada: tampoco se ofrece.
import { seTrabaja } from '../../nucleo/comun/altas.ts';
import { visor } from './visor.ts';

export function yaCerrada(): boolean {
  // El calendario tarda en contestar: mientras, lo dice el avance, y nada sale para quitarse al momento.
  if (!visor?.fechas) return !seTrabaja(visor?.avance);
  const { cerrado, cambio } = visor.fechas.legajo ?? {};
  return Boolean(cerrado && !cambio);
}
