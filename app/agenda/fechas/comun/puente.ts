// Llevarse las fechas de la auditoría a otro calendario.
import type { Guardado } from '../../../cimientos/panel/comun/pedidos.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';

export const fechas = {
  /** `trabajo` es la auditoría que la persona está viendo. */
  calendarioIcs:
    pide<(d: { trabajo: string }) => Guardado & { eventos?: number | null }>('calendario:ics'),
};
