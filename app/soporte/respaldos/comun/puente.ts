// Lo que la página pide del respaldo de esta compu.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { BackupView, ComoQuedo } from './registros.ts';

export const respaldos = {
  respaldo: pide<() => BackupView>('respaldo:ver'),
  respaldarAhora: pide<() => ComoQuedo>('respaldo:ahora'),
  probarRespaldo: pide<() => BackupView>('respaldo:probar'),
  elegirRespaldo: pide<() => ComoQuedo>('respaldo:elegir'),
  /** Su carpeta: sólo cuando la persona la pide. */
  dondeRespaldo: pide<() => string | null>('respaldo:donde'),
  alRespaldo: avisa<BackupView>('respaldo:estado'),
};
