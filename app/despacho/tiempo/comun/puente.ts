// Lo que la página pide sobre el tiempo que ahorra Varemo.
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { VistaDeTiempo } from './vista.ts';

export const tiempo = {
  tiempo: pide<() => VistaDeTiempo>('tiempo:leer', { callada: true }),
  /** Anota las que cobra el despacho por una auditoría y contesta cómo queda. */
  horasPorAuditoria: pide<(horas: number) => VistaDeTiempo>('tiempo:horas'),
};
