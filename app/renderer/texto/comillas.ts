// Las reglas de texto sobre la página viva: lo que ya está pintado, lo que llega y lo que cambia.
import { ver, verSinNombres } from '../../comun/texto/comillas.ts';

export * from '../../comun/texto/comillas.ts';

/** Los textos de ayuda que también se leen. */
const ATRIBUTOS = ['title', 'aria-label', 'placeholder'];
const CON_AYUDA = ATRIBUTOS.map(atributo => `[${atributo}]`).join(', ');
const INTOCABLE = '[contenteditable], script, style, .codigo';
/** Lo que la persona escribe en una caja nunca se toca; la ayuda de la caja, sí. */
const FUERA = `textarea, input, ${INTOCABLE}`;

function arreglarTexto(texto: Text): void {
  const escrito = texto.data;
  const visto = ver(escrito);
  const donde = texto.parentElement;
  if (visto === escrito || !donde || donde.closest(FUERA)) return;
  const suyo = donde.closest('.tuya') ? verSinNombres(escrito) : visto;
  if (suyo !== escrito) texto.data = suyo;
}

function arreglarAyuda(elemento: Element): void {
  for (const atributo of ATRIBUTOS) {
    const escrito = elemento.getAttribute(atributo);
    const visto = ver(escrito);
    if (visto && visto !== escrito && !elemento.closest(INTOCABLE))
      elemento.setAttribute(atributo, visto);
  }
}

/** Aplica las reglas a un nodo y a todo lo que tiene dentro. */
export function arreglar(nodo: Node): void {
  if (nodo instanceof Text) arreglarTexto(nodo);
  if (!(nodo instanceof Element)) return;
  arreglarAyuda(nodo);
  nodo.querySelectorAll(CON_AYUDA).forEach(arreglarAyuda);
  const textos = document.createTreeWalker(nodo, NodeFilter.SHOW_TEXT);
  while (textos.nextNode()) arreglarTexto(textos.currentNode as Text);
}

/** Aplica las reglas a la raíz y a todo lo que en ella se pinte después. */
export function vigilar(raiz: Node): MutationObserver {
  arreglar(raiz);
  const observador = new MutationObserver(cambios => {
    for (const { type, target, addedNodes } of cambios) {
      if (type === 'childList') addedNodes.forEach(arreglar);
      else if (type === 'attributes') arreglarAyuda(target as Element);
      else arreglar(target);
    }
    // Lo que esta vuelta escribió ya está bien: no hace falta verlo otra vez.
    observador.takeRecords();
  });
  observador.observe(raiz, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ATRIBUTOS,
  });
  return observador;
}
