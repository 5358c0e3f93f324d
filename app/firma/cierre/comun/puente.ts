// Los documentos del cierre, de la auditoría y el año que la persona ve.
import type { EnEsta, Guardado } from '../../../cimientos/panel/comun/pedidos.ts';
import { pide, pideDe } from '../../../cimientos/puente/comun/tabla.ts';
import type { Apertura } from '../../../cimientos/rutas/comun/registros.ts';

export const cierre = {
  cierreEnWord: pide<(d: EnEsta & { ejercicio: string; clave: string }) => Guardado>('cierre:word'),
  /** El que se sella con el legajo, por su título: es el que se completa. */
  abrirDelCierre: pideDe<(titulo: string) => Apertura>('cierre:abrir'),
};
