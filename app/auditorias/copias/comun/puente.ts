// Lo que la página pide de las copias de las carpetas de una auditoría.
import type { Rol } from '../../../cimientos/nucleo/comun/alta.ts';
import { avisa, pide, pideDe, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { AvanceDeCopia } from './avance.ts';
import type { Espacio } from './espacio.ts';
import type { CopiaDeFondo } from './fondo.ts';
import type { ComoAcabo, PorPreparar, PorRetomar, Reelegida } from './registros.ts';

export const copias = {
  copiar: pideDe<(rol: Rol) => ComoAcabo>('espejo:correr'),
  alAvanceCopia: avisa<AvanceDeCopia & { rol: Rol; trabajo: Trabajo }>('espejo:avance'),
  pesarCarpetas: pideDe<() => Espacio | null>('espejo:pesar'),
  /** Pide la primera copia de esa carpeta; null si no hay de quién. */
  copiarDeFondo: pideDe<(rol: Rol) => CopiaDeFondo | null>('espejo:fondo-empieza'),
  copiaDeFondo: pideDe<(rol: Rol) => CopiaDeFondo | null>('espejo:fondo', { callada: true }),
  alFondoCopia: avisa<CopiaDeFondo>('espejo:fondo'),
  /** Una preparación que se corte se retoma al volver a abrir. */
  empiezaPreparacion: pide<(datos: PorPreparar) => null>('alta:copia-empieza'),
  terminaPreparacion: pide<(trabajo: Trabajo) => null>('alta:copia-termina'),
  /** La que no acabó, ya abierta; null si ninguna. */
  preparacionCortada: pide<() => PorRetomar | null>('alta:copia'),
  alCambiarPermisos: avisa('permisos:cambio'),
  abrirAjustesPermiso: pide<() => { ok: true } | { error: string }>('permisos:ajustes'),
  reelegirCarpeta: pideDe<(rol: Rol) => Reelegida>('carpeta:reelegir'),
};
