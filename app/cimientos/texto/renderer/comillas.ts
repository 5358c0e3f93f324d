// Las reglas de texto sobre un nodo de la página.
import { ver } from '../comun/comillas.ts';

/** Los textos de ayuda que también se leen. */
export const ATRIBUTOS = ['title', 'aria-label', 'placeholder'];
/**
 * Lo que no dice la aplicación: lo que escribió la persona, lo que se cita, los datos y el código. Una
 * pantalla marca con `tal-cual` el nombre, la nota o el archivo que pinta.
 */
const AJENO =
  '.tal-cual, .tuya, table, blockquote, pre, code, .codigo, [contenteditable], script, style';
/** Lo que la persona escribe en una caja nunca se toca; la ayuda de la caja, sí. */
const FUERA = `textarea, input, ${AJENO}`;

/** Deja un texto como se lee y contesta lo que quedó escrito. */
export function arreglarTexto(texto: Text): string {
  const escrito = texto.data;
  const visto = ver(escrito);
  const donde = texto.parentElement;
  if (visto === escrito || !donde || donde.closest(FUERA)) return escrito;
  texto.data = visto;
  return visto;
}

export function arreglarAyuda(elemento: Element): void {
  for (const atributo of ATRIBUTOS) {
    const escrito = elemento.getAttribute(atributo);
    const visto = ver(escrito);
    if (visto && visto !== escrito && !elemento.closest(AJENO))
      elemento.setAttribute(atributo, visto);
  }
}
