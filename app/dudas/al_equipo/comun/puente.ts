import type { Anotado, DeAlguien } from '../../../cimientos/panel/comun/pedidos.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';

export const alEquipo = {
  pedirEquipoMandado: pide<(d: DeAlguien) => Anotado>('equipo:pedir-mandado'),
};
