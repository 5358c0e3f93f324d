// Lo que el chat le pide a la compu.
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { Copia } from './copiar.ts';

export const chat = {
  /** Deja el texto y su formato en el portapapeles del sistema; contesta si se pudo. */
  escribirPortapapeles: pide<(copia: Copia) => boolean>('portapapeles:copiar'),
};
