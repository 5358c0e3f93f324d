import type { Anotado, DeAlguien } from '../cliente/puente.ts';
import { pide } from '../puente/tabla.ts';

export const alEquipo = {
  pedirEquipoMandado: pide<(d: DeAlguien) => Anotado>('equipo:pedir-mandado'),
};
