// Lo que la página sabe de los archivos que se abren desde una copia corta.
import { avisa } from '../../puente/comun/tabla.ts';

export const rutas = {
  /** Cuántas copias se están preparando; 0 cuando ya no hay ninguna. */
  alPrepararCopia: avisa<number>('copias:preparando'),
};
