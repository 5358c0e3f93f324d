// Las versiones de Claude Code de un despacho inventado, para las fotos.
import type { Rango } from './rango.ts';

export const RANGO_EJEMPLO: Rango = {
  minima: '2.1.290',
  probada: '2.1.300',
  malas: ['2.1.305'],
};
