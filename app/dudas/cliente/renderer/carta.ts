// Una carta para alguien de fuera: se lee como se va a pegar y se copia entera. Nada cambia sus palabras.
import { paraCopiar } from '../../../asistente/chat/comun/copiar.ts';
import { formatear } from '../../../asistente/chat/renderer/texto/markdown.ts';
import { alPortapapeles } from '../../../cimientos/piezas/renderer/botones/copiar.ts';
import { cortarCarta } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';

const pintadas = new WeakMap<HTMLElement, string>();

/** La hace otra vez sólo si dice otra cosa; contesta si la hizo. */
export function ponerCarta(caja: HTMLElement, markdown: string, clave: string): boolean {
  if (pintadas.get(caja) === markdown) return false;
  pintadas.set(caja, markdown);
  formatear(caja, markdown);
  cortarCarta(caja, clave);
  return true;
}

export const copiarCarta = (markdown: string): Promise<boolean> =>
  alPortapapeles(paraCopiar(markdown));
