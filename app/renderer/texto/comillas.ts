// Las reglas de texto sobre un nodo de la página.
import { ver, verSinNombres } from '../../comun/texto/comillas.ts';

/** Los textos de ayuda que también se leen. */
export const ATRIBUTOS = ['title', 'aria-label', 'placeholder'];
const INTOCABLE = '[contenteditable], script, style, .codigo';
/** Lo que la persona escribe en una caja nunca se toca; la ayuda de la caja, sí. */
const FUERA = `textarea, input, ${INTOCABLE}`;

/** Deja un texto como se lee y contesta lo que quedó escrito. */
export function arreglarTexto(texto: Text): string {
  const escrito = texto.data;
  const visto = ver(escrito);
  const donde = texto.parentElement;
  if (visto === escrito || !donde || donde.closest(FUERA)) return escrito;
  const suyo = donde.closest('.tuya') ? verSinNombres(escrito) : visto;
  if (suyo !== escrito) texto.data = suyo;
  return suyo;
}

export function arreglarAyuda(elemento: Element): void {
  for (const atributo of ATRIBUTOS) {
    const escrito = elemento.getAttribute(atributo);
    const visto = ver(escrito);
    if (visto && visto !== escrito && !elemento.closest(INTOCABLE))
      elemento.setAttribute(atributo, visto);
  }
}
