// El único camino de la página hacia afuera: el objeto que el escritorio le pone antes de cargar.

import type { PUENTE } from '../../../casa/comun/puente.ts';
import type { Puente } from '../comun/tabla.ts';

export interface Varemo extends Puente<typeof PUENTE> {
  /** Un renglón para la bitácora; no espera respuesta. */
  anotar(texto: unknown): void;
  /** La ruta en el disco de un archivo soltado o pegado en la página, o null. */
  rutaDe(archivo: File): Promise<string | null>;
}

export const varemo = (globalThis as unknown as { varemo: Varemo }).varemo;
