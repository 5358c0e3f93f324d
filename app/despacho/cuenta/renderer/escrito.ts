// Lo que se escribe en una forma de «Tu cuenta» y no se guarda regresa aunque la hoja se cierre o se pinte otra vez.
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import {
  camposDe,
  type FormaConBorrador,
  formaConBorrador,
} from '../../../cimientos/piezas/renderer/hojas/borradores.ts';

const todo = (forma: HTMLElement) =>
  camposDe(...forma.querySelectorAll<HTMLElement>('input, textarea, [role="radiogroup"]'));

/**
 * Con sus campos ya puestos; `de` dice de qué es. En esta compu puede entrar otra persona, y si lo guardado ya es otra
 * cosa se empieza de eso.
 */
export const recordarForma = (forma: HTMLElement, ...de: readonly string[]): FormaConBorrador =>
  formaConBorrador(
    forma,
    llaveDe('cuenta', miNombre() || 'titular', ...de, JSON.stringify(todo(forma).leer())),
    { leer: () => todo(forma).leer(), poner: escrito => todo(forma).poner(escrito) },
  );
