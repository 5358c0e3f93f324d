// Una carta para alguien de fuera: se copia entera y como se lee.
import { paraCopiar, textoParaCopiar } from '../../../asistente/chat/comun/copiar.ts';
import { comoSeVe, formatear } from '../../../asistente/chat/renderer/texto/markdown.ts';
import { alPortapapeles } from '../../../cimientos/piezas/renderer/botones/copiar.ts';
import { lugarDe, regresarA } from '../../../cimientos/piezas/renderer/desplazar.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { abrirTodo, cortarCarta } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';

const pintadas = new WeakMap<HTMLElement, string>();

/** La hace otra vez sólo si dice otra cosa; contesta si la hizo. */
export function ponerCarta(caja: HTMLElement, markdown: string, clave: string): boolean {
  if (pintadas.get(caja) === markdown) return false;
  pintadas.set(caja, markdown);
  formatear(caja, markdown);
  cortarCarta(caja, clave);
  return true;
}

/** El de WhatsApp, que no lleva formato: cada renglón con «•» es una cosa. Lo que se copia es el texto entero. */
export function ponerMensaje(caja: HTMLElement, texto: string, clave: string): void {
  if (pintadas.get(caja) === texto) return;
  pintadas.set(caja, texto);
  caja.replaceChildren();
  for (const renglon of textoParaCopiar(comoSeVe(texto))
    .split('\n')
    .filter(uno => uno.trim() !== '')) {
    const cosa = /^• (.*)/.exec(renglon)?.[1];
    if (cosa === undefined) caja.append(nodo('p', '', renglon));
    else {
      const abierta = caja.lastElementChild?.matches('ul') ? caja.lastElementChild : nodo('ul');
      caja.append(con(abierta, nodo('li', '', cosa)));
    }
  }
  cortarCarta(caja, clave);
}

/** Quien se la va a mandar al cliente la tiene toda a la vista: se copia entera. Lo que picó se queda en su lugar. */
export function desplegarCarta(caja: HTMLElement, picado: HTMLElement): void {
  const lugar = lugarDe(picado);
  abrirTodo([caja]);
  regresarA(picado, lugar);
}

/** Una dirección, sin el punto o la coma que la sigue. */
const DIRECCION = /https?:\/\/[^\s<"“”]*[^\s<"“”.,;:)]/g;

/** Pegada en un correo, no todos los programas dejan picar la dirección que no viene como liga. */
export function copiarCarta(markdown: string): Promise<boolean> {
  const { texto, html } = paraCopiar(comoSeVe(markdown));
  return alPortapapeles({ texto, html: html.replace(DIRECCION, '<a href="$&">$&</a>') });
}

/** El de WhatsApp, como se lee: ahí un «¶7» o un archivo entre acentos graves le llegaría así al cliente. */
export const copiarMensaje = (texto: string): Promise<boolean> =>
  alPortapapeles({ texto: textoParaCopiar(comoSeVe(texto)) });
