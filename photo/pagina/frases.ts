// Las frases enteras, como se leen: una que se armó de pedazos se ve mal aunque cada pedazo esté bien.
import { malArmada } from '../lengua.ts';
import { AJENO, conCaja, esElemento, esTexto, hayTexto, limpio, px } from './visto.ts';

const enLinea = (elemento: Element) => getComputedStyle(elemento).display === 'inline';

export function bloqueDe(elemento: Element): Element {
  let bloque = elemento;
  while (bloque.parentElement && enLinea(bloque)) bloque = bloque.parentElement;
  return bloque;
}

/** Entre dos palabras que no se tocan aunque no haya un espacio escrito. */
const SEPARADO = '\u200b';

/** Lo que dice un bloque de corrido. Lo que no es de la aplicación cuenta como una palabra. */
function deCorrido(bloque: Element): string {
  return [...bloque.childNodes]
    .map(hijo => {
      if (esTexto(hijo)) return hijo.data;
      if (!esElemento(hijo) || !conCaja(hijo)) return '';
      if (hijo.localName === 'br' || !enLinea(hijo)) return ' · ';
      const dice = hijo.matches(AJENO) ? (hayTexto(hijo) ? 'Ésa' : '') : deCorrido(hijo);
      if (!dice) return '';
      const { marginLeft, marginRight, paddingRight } = getComputedStyle(hijo);
      const aire = (...medidas: string[]) => (medidas.some(m => px(m) > 2) ? SEPARADO : '');
      return `${aire(marginLeft)}${dice}${aire(marginRight, paddingRight)}`;
    })
    .join('');
}

/** Las frases mal armadas de esos elementos, que ya se sabe que se ven. */
export function* malArmadas(elementos: Iterable<Element>): Generator<string> {
  for (const bloque of new Set([...elementos].map(bloqueDe))) {
    if (bloque.closest(AJENO)) continue;
    const mal = malArmada(limpio(deCorrido(bloque)));
    if (mal) yield mal;
  }
}
