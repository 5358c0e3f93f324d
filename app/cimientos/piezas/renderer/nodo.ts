// Con qué se hace todo lo que se pinta, y cómo se encuentra lo que ya está.
//
//   con(nodo('li'), nodo('strong', '', nombre), perdida && boton('boton-acento', 'Buscarla…', buscar))
import { ver } from '../../texto/comun/comillas.ts';
import { etiquetaDe, partesConEtiqueta } from '../../texto/comun/etiquetas.ts';

/** El primer elemento que cumple el selector, o null. */
export const $ = <E extends HTMLElement = HTMLElement>(selector: string): E | null =>
  document.querySelector<E>(selector);

/** Las clases cuyo texto lleva en negritas la etiqueta con que empieza. */
const CON_ETIQUETA =
  /(?:^|\s)(?:nota-papel|detalle-trabaja|fundamento-papel|recomienda-papel|rubro-papel|hoy-papel)(?:\s|$)/;

/** Un elemento con su clase y su texto (siempre texto, nunca marcas). */
export function nodo<K extends keyof HTMLElementTagNameMap>(
  etiqueta: K,
  clase = '',
  texto?: string | number,
): HTMLElementTagNameMap[K] {
  const elemento = document.createElement(etiqueta);
  // Si no, picarlo mandaría el formulario donde esté.
  if (elemento instanceof HTMLButtonElement) elemento.type = 'button';
  if (clase) elemento.className = clase;
  if (typeof texto === 'string' && CON_ETIQUETA.test(clase)) textoConEtiqueta(elemento, texto);
  else if (texto !== undefined) elemento.textContent = String(texto);
  return elemento;
}

/** Lo que puede no haber: un contenido vacío no se pone. */
export type Quiza<T> = T | null | undefined | false | '';

/** El mismo elemento, con eso dentro. */
export function con<E extends Element>(elemento: E, ...dentro: readonly Quiza<Node | string>[]): E {
  elemento.append(...dentro.flatMap(pieza => pieza || []));
  return elemento;
}

/**
 * Palabras de alguien más dentro de una frase de la aplicación, que ninguna regla de texto cambia:
 *
 *   con(nodo('p'), 'Falta la respuesta de ', talCual(empresa), '.')
 *
 * Si son todo el elemento, basta la clase: nodo('span', 'nombre-papel tal-cual', papel).
 */
export const talCual = (texto: string): HTMLElement => nodo('span', 'tal-cual', texto);

/** Un dibujo que acompaña a lo que ya se lee. */
export const adorno = (clase: string): HTMLElement =>
  Object.assign(nodo('span', clase), { ariaHidden: 'true' });

/** Un botón: «boton-acento» el principal; «boton-vidrio» o «boton-texto», con o sin «peligro», los demás. */
export function boton(
  clase: string,
  texto: string,
  alPicar?: (clic: MouseEvent) => unknown,
): HTMLButtonElement {
  const elemento = nodo('button', `${clase} press`, texto);
  if (alPicar) elemento.addEventListener('click', alPicar);
  return elemento;
}

/** La etiqueta de un renglón, con sus dos puntos, en negritas. */
export const negritas = (etiqueta: string): HTMLElement =>
  nodo('strong', 'etiqueta-renglon', etiqueta);

/** Escribe el texto con la etiqueta con que empieza, si la trae, en negritas. */
export function textoConEtiqueta(elemento: Element, texto = ''): void {
  const partes = etiquetaDe(texto);
  if (partes) elemento.replaceChildren(negritas(partes.etiqueta), partes.resto);
  else elemento.textContent = texto;
}

export function parrafoConEtiqueta(clase: string, texto: string): HTMLParagraphElement {
  const parrafo = nodo('p', clase);
  textoConEtiqueta(parrafo, texto);
  return parrafo;
}

/** Escribe «Falta: … En curso: …» con cada etiqueta en su renglón; lo que ya se lee no se toca. */
export function conEtiquetas(elemento: Element, texto: string): void {
  const partes = partesConEtiqueta(texto);
  const renglones = partes.map(parte => {
    const etiqueta = parte.etiqueta ? [negritas(parte.etiqueta), ' '] : [];
    return con(nodo('span', partes.length > 1 ? 'renglon-nota' : ''), ...etiqueta, parte.texto);
  });
  const dicho = renglones.map(uno => uno.textContent).join(' ');
  if (elemento.textContent !== dicho && elemento.textContent !== ver(dicho))
    elemento.replaceChildren(...renglones.flatMap((uno, i) => (i > 0 ? [' ', uno] : [uno])));
}
