// Lo que la página pide del panel de la auditoría abierta, y lo que se le avisa.

import type { CambiosDelPanel, VisorRecord } from '../../../casa/comun/claves.ts';
import { avisa, pide } from '../../puente/comun/tabla.ts';

export const panel = {
  visor: pide<() => VisorRecord | null>('visor:datos', { callada: true }),
  /** Sólo lo que cambió; null si ya no hay auditoría abierta. */
  alVisor: avisa<CambiosDelPanel | null>('visor:cambios'),
};
