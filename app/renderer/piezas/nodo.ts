// El constructor de elementos de toda la página y su buscador.

/** El primer elemento que cumple el selector, o null. */
export const $ = <E extends HTMLElement = HTMLElement>(selector: string): E | null =>
  document.querySelector<E>(selector);

/** Un elemento con su clase y su texto (siempre texto, nunca marcas). */
export function nodo<K extends keyof HTMLElementTagNameMap>(
  etiqueta: K,
  clase = '',
  texto?: string | number,
): HTMLElementTagNameMap[K] {
  const elemento = document.createElement(etiqueta);
  if (clase) elemento.className = clase;
  if (texto !== undefined) elemento.textContent = String(texto);
  return elemento;
}
