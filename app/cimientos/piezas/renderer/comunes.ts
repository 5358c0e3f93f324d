// Lo que todas las pantallas usan para escribir y acomodar. Sólo tocan la página si algo cambió: un
// repintado igual no mueve el foco, la selección ni lo que está abierto.
import { ver } from '../../texto/comun/comillas.ts';
import { svg } from './iconos/iconos.ts';
import { con, nodo, type Quiza } from './nodo.ts';

export function ponerTexto(elemento: Element, texto: string | number): void {
  const nuevo = String(texto);
  const actual = elemento.textContent;
  if (actual !== nuevo && actual !== ver(nuevo)) elemento.textContent = nuevo;
}

/** Lo que contesta un clic. Si es lo mismo de antes se dice otra vez: se oye, y se sabe que el botón respondió. */
export function ponerRespuesta(renglon: Element, frase: string): void {
  ponerTexto(renglon, '');
  ponerTexto(renglon, frase);
}

export function ponerOculto(elemento: HTMLElement, oculto: boolean): void {
  if (elemento.hidden !== oculto) elemento.hidden = oculto;
}

export { esMac, esMac as enLaMac } from './pagina.ts';

/** El título y, a su derecha, lo demás que no venga vacío. */
export const renglonTitulo = (titulo: Node, ...demas: Quiza<Node>[]): HTMLElement =>
  con(nodo('div', 'renglon-titulo'), titulo, ...demas);

/** Los botones que haya, en un solo renglón. */
export const botonesJuntos = (clase: string, ...botones: Quiza<Node>[]): HTMLElement =>
  con(nodo('div', clase), ...botones);

/** Pone el icono antes de la palabra. */
export function iconoEn<E extends Element>(elemento: E, icono: string): E {
  elemento.classList.add('con-icono');
  elemento.insertAdjacentHTML('afterbegin', svg(icono));
  return elemento;
}
