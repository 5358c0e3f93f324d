import { vigilar } from './comillas.ts';
import { vigilarEtiquetas } from './etiquetas.ts';
import { vigilarHojas } from './hojas.ts';

/** Enciende las reglas de texto de la página. Las comillas van antes que las etiquetas. */
export function iniciarTextos(cortarParrafos: (hoja: HTMLElement) => void): void {
  vigilar(document.documentElement);
  vigilarEtiquetas();
  vigilarHojas(cortarParrafos);
}
