// Lo que la página pide de la preparación de una auditoría.
import { pideDe } from '../../../cimientos/puente/comun/tabla.ts';

export const preparacion = {
  /** La persona detuvo al asistente: si la preparaba, espera a que pida seguirla. Contesta si la pausó. */
  pausarPreparacion: pideDe<() => boolean>('preparacion:pausar'),
};
