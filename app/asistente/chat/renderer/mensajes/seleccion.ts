// Lo que se selecciona con el ratón y se copia lleva su formato y nada más. El navegador le pondría
// también los colores de la página: de noche, en Word quedarían letras blancas sobre blanco.

import { nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { ESTILOS, formatoDeCelda } from '../../comun/copiar.ts';

/** Donde se lee: en lo demás se copia como siempre. */
const LEIDO = '.burbuja, #mensajes, .nota-cuerpo';
const ADENTRO_DE = 'table, ul, ol, pre, blockquote';
const SOBRA = 'button, .copiar-fila, .trazo, svg';
const QUEDAN = ['start', 'value', 'colspan', 'rowspan'];

function limpiar(elemento: Element): void {
  for (const { name } of [...elemento.attributes])
    if (!QUEDAN.includes(name)) elemento.removeAttribute(name);
  const estilo = ESTILOS[elemento.localName as keyof typeof ESTILOS];
  if (!estilo || elemento.localName === 'div') return;
  elemento.setAttribute('style', estilo);
  const formato = elemento.matches('td, th') && formatoDeCelda(elemento.textContent ?? '');
  if (!formato) return;
  elemento.setAttribute('style', estilo + formato.estilo);
  elemento.setAttribute('sdnum', formato.sdnum);
}

/** Lo seleccionado, dentro de la tabla o la lista de donde salió. */
function copiaDe(rango: Range): HTMLElement {
  let copia: Node = rango.cloneContents();
  const comun = rango.commonAncestorContainer;
  let donde = comun instanceof Element ? comun : comun.parentElement;
  for (; donde?.closest(ADENTRO_DE); donde = donde.parentElement) {
    const caja = donde.cloneNode(false) as Element;
    caja.append(copia);
    copia = caja;
  }
  const todo = nodo('div');
  todo.append(copia);
  for (const sobra of todo.querySelectorAll(SOBRA)) sobra.remove();
  for (const elemento of todo.querySelectorAll('*')) limpiar(elemento);
  todo.setAttribute('style', ESTILOS.div);
  return todo;
}

export function iniciarSeleccion(): void {
  document.addEventListener('copy', e => {
    const seleccion = getSelection();
    const enCaja = (e.target as Element | null)?.closest?.('textarea, input');
    if (!seleccion || seleccion.isCollapsed || enCaja || !e.clipboardData) return;
    const rango = seleccion.getRangeAt(0);
    const donde = rango.commonAncestorContainer;
    if (!(donde instanceof Element ? donde : donde.parentElement)?.closest(LEIDO)) return;
    e.clipboardData.setData('text/plain', seleccion.toString());
    e.clipboardData.setData('text/html', copiaDe(rango).outerHTML);
    e.preventDefault();
  });
}
