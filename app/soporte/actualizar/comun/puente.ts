// Lo que la página pide de las versiones.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type {
  AccionDeVersion,
  QueCambio,
  Reanudar,
  RespuestaDeAccion,
  VersionState,
  WhatsNewView,
} from './registros.ts';

export const actualizar = {
  version: pide<() => VersionState>('actualizar:estado', { callada: true }),
  accionVersion: pide<(accion: AccionDeVersion) => RespuestaDeAccion>('actualizar:accion'),
  /** En qué pantalla iba la persona cuando se reinició para instalar; se contesta una vez. */
  reanudar: pide<() => Reanudar | null>('actualizar:reanudar'),
  queCambio: pide<() => QueCambio | null>('actualizar:quecambio'),
  queCambioVisto: pide<() => true>('actualizar:quecambio-visto'),
  guardarNoche: pide<(desde: number | null) => { ok: true } | { error: string }>('noche:guardar'),
  loNuevo: pide<() => WhatsNewView>('lonuevo:leer', { callada: true }),
  alVersion: avisa<VersionState>('actualizar:estado'),
};
