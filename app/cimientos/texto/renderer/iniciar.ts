import { vigilarHojas } from './hojas.ts';
import { vigilar } from './vigilar.ts';

/** Enciende las reglas de texto de la página y el corte de los párrafos largos de sus hojas. */
export function iniciarTextos(cortarParrafos: (hoja: HTMLElement) => void): void {
  vigilar(document.documentElement);
  vigilarHojas(cortarParrafos);
}
