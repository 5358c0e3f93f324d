// Lo que la página pide de las copias de las carpetas. `trabajo` dice de cuál auditoría; sin él, la abierta.
import type { Rol } from '../../../cimientos/nucleo/comun/alta.ts';
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { AvanceDeCopia } from './avance.ts';
import type { Espacio } from './espacio.ts';
import type { CopiaDeFondo } from './fondo.ts';
import type { ComoAcabo, PorPreparar, Reelegida } from './registros.ts';

export const copias = {
  copiar: pide<(rol: Rol, trabajo?: string) => ComoAcabo>('espejo:correr'),
  alAvanceCopia: avisa<AvanceDeCopia & { rol: Rol; trabajo: string }>('espejo:avance'),
  pesarCarpetas: pide<(trabajo?: string) => Espacio | null>('espejo:pesar'),
  /** Pide la primera copia de esa carpeta, que si no se dice es la del cliente; null si no hay de quién. */
  copiarDeFondo: pide<(trabajo?: string, rol?: Rol) => CopiaDeFondo | null>('espejo:fondo-empieza'),
  copiaDeFondo: pide<(trabajo?: string, rol?: Rol) => CopiaDeFondo | null>('espejo:fondo', {
    callada: true,
  }),
  alFondoCopia: avisa<CopiaDeFondo>('espejo:fondo'),
  /** Una preparación que se corte se retoma al volver a abrir. */
  empiezaPreparacion: pide<(datos: PorPreparar) => null>('alta:copia-empieza'),
  terminaPreparacion: pide<(trabajo: string) => null>('alta:copia-termina'),
  /** La que se cortó, ya abierta; null si ninguna. */
  preparacionCortada: pide<() => PorPreparar | null>('alta:copia'),
  alCambiarPermisos: avisa('permisos:cambio'),
  abrirAjustesPermiso: pide<() => { ok: true } | { error: string }>('permisos:ajustes'),
  reelegirCarpeta: pide<(rol: Rol, trabajo?: string) => Reelegida>('carpeta:reelegir'),
};
