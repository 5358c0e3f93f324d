// Lo que todas las pantallas usan para escribir y acomodar. Sólo tocan la página si algo cambió: un
// repintado igual no mueve el foco, la selección ni lo que está abierto.
import { ver } from '../../comun/texto/comillas.ts';
import { svg } from './iconos/iconos.ts';
import { nodo } from './nodo.ts';

type Quiza<T> = T | null | undefined | false | '';

export function ponerTexto(elemento: Element, texto: string | number): void {
  const nuevo = String(texto);
  const actual = elemento.textContent;
  if (actual !== nuevo && actual !== ver(nuevo)) elemento.textContent = nuevo;
}

export function ponerOculto(elemento: HTMLElement, oculto: boolean): void {
  if (elemento.hidden !== oculto) elemento.hidden = oculto;
}

export { esMac, esMac as enLaMac } from '../pagina.ts';

/** El título y, a su derecha, lo demás que no venga vacío. */
export function renglonTitulo(titulo: Node, ...demas: Quiza<Node>[]): HTMLElement {
  const renglon = nodo('div', 'renglon-titulo');
  renglon.append(titulo, ...demas.filter(pieza => !!pieza));
  return renglon;
}

/** Los botones que haya, en un solo renglón. */
export function botonesJuntos(clase: string, ...botones: Quiza<Node>[]): HTMLElement {
  const renglon = nodo('div', clase);
  renglon.append(...botones.filter(boton => !!boton));
  return renglon;
}

/** Pone el icono antes de la palabra. */
export function iconoEn<E extends Element>(elemento: E, icono: string): E {
  elemento.classList.add('con-icono');
  elemento.insertAdjacentHTML('afterbegin', svg(icono));
  return elemento;
}
