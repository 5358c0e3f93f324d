import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { Anotado, DeAlguien } from '../../cliente/comun/puente.ts';

export const alEquipo = {
  pedirEquipoMandado: pide<(d: DeAlguien) => Anotado>('equipo:pedir-mandado'),
};
