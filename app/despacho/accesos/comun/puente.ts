// Lo que la página pide sobre quién abrió cada auditoría.
import { avisa, pide, pideDe } from '../../../cimientos/puente/comun/tabla.ts';
import type { AccesosDelDespacho, AccesosDeUna } from './registros.ts';

export const accesos = {
  /** De una auditoría, desde su primer día. Null es que no le toca verlo. */
  accesosDe: pideDe<() => AccesosDeUna | null>('accesos:de', { callada: true }),
  /** De la que se ve en su copia, por la huella de su empresa. */
  accesosDeCopia: pide<(empresa: string) => AccesosDeUna | null>('accesos:de-copia', {
    callada: true,
  }),
  /** De todo el despacho, en los últimos 30 días. */
  accesos: pide<() => AccesosDelDespacho | { error: string } | null>('accesos:leer'),
  /** Lo que se ve pudo cambiar. */
  alAccesos: avisa('accesos:cambio'),
};
