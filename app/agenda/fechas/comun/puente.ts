// Llevarse las fechas de la auditoría a otro calendario.
import type { Guardado } from '../../../cimientos/panel/comun/pedidos.ts';
import { pide, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

export const fechas = {
  /** `trabajo` es la auditoría que la persona está viendo. */
  calendarioIcs:
    pide<(d: { trabajo: Trabajo }) => Guardado & { eventos?: number | null }>('calendario:ics'),
};
