// El renglón de un documento que prepara la auditoría: dice lo que le falta y se guarda en Word.
import { enWord } from '../../../cimientos/panel/renderer/en_word.ts';
import { botonQueArma } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';

/** Donde dicen cómo les fue los botones de un documento. */
export function mensajeDe(clase: string): HTMLElement {
  const mensaje = nodo('p', `mensaje-campo ${clase}`);
  mensaje.setAttribute('role', 'status');
  return mensaje;
}

export const loQueFalta = (falta: readonly string[]): Quiza<HTMLElement> =>
  falta.length > 0 &&
  nodo(
    'p',
    'detalle-trabaja',
    `Le falta: ${falta.join('; ')}. Va entre corchetes en el Word, para completarlo ahí.`,
  );

/** Lo que pide es lo de `enWord`. */
export const botonEnWord = (
  mensaje: HTMLElement,
  deLaAbierta: Parameters<typeof enWord>[1],
  deLaCopia: () => Parameters<typeof enWord>[2],
): HTMLButtonElement =>
  botonQueArma('boton-vidrio ver', 'En Word', () => enWord(mensaje, deLaAbierta, deLaCopia()));
