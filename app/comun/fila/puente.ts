// Lo que la página pide sobre el límite de uso de Claude.
import { avisa, pide } from '../puente/tabla.ts';
import type { LimitsView } from './registros.ts';

export const fila = {
  limites: pide<() => LimitsView | null>('limites:datos', { callada: true }),
  alLimites: avisa<LimitsView | null>('limites:datos'),
};
