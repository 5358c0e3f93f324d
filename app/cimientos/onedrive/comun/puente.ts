// Lo que la página pregunta de las carpetas que están en OneDrive.
import type { LineaDeCuentas } from '../../nucleo/comun/alta.ts';
import { pide } from '../../puente/comun/tabla.ts';

export const onedrive = {
  cuentasOneDrive: pide<() => LineaDeCuentas | null>('onedrive:cuentas'),
  /** Del despacho o de otra empresa; null si no se sabe. */
  deQuienEsCarpeta:
    pide<(rutas: readonly string[]) => Record<string, 'propia' | 'ajena' | null>>(
      'onedrive:de-quien',
    ),
  /** En esta compu, la carpeta que en otra está en ese lugar de OneDrive. */
  carpetaDelEquipo: pide<(caminos: readonly string[]) => string | null>('despacho:carpeta'),
};
