import type { Anotado, DeAlguien } from '../../../cimientos/panel/comun/pedidos.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { Lleva } from './panel.ts';

export const alEquipo = {
  pedirEquipoMandado:
    pide<(d: DeAlguien & { lleva: Lleva | null }) => Anotado>('equipo:pedir-mandado'),
};
