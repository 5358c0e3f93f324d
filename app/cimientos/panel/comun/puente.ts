// Lo que la página pide del panel de la auditoría abierta, y lo que se le avisa.

import { avisa, pide } from '../../puente/comun/tabla.ts';
import type { CambiosDelPanel, VisorRecord } from './registro.ts';

export const panel = {
  visor: pide<() => VisorRecord | null>('visor:datos', { callada: true }),
  /** Lo lee otra vez, y contesta cuando ya avisó lo que cambió. */
  releerVisor: pide<() => void>('visor:releer', { callada: true }),
  /** Sólo lo que cambió; null si ya no hay auditoría abierta. */
  alVisor: avisa<CambiosDelPanel | null>('visor:cambios'),
};
