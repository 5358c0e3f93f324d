// Llevarse las fechas de la auditoría a otro calendario.
import { pide } from '../../../cimientos/puente/comun/tabla.ts';

/** Dónde quedó lo que se guardó, o por qué no. */
export type Guardado = { ok: true; ruta: string } | { cancelado: true } | { error: string };

export const fechas = {
  /** `trabajo` es la auditoría que la persona está viendo. */
  calendarioIcs:
    pide<(d: { trabajo: string }) => Guardado & { eventos?: number | null }>('calendario:ics'),
};
