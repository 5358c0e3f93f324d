// Un texto que cambia con la hora: avanza solo, aunque nada lo pinte otra vez.
//
//   vivo('p', 'nota', () => `Se copió ${hace(fecha)}.`)
import { ponerTexto } from '../comunes.ts';
import { nodo } from '../nodo.ts';

const CADA_MINUTO = 60_000;

export function vivo<K extends keyof HTMLElementTagNameMap>(
  etiqueta: K,
  clase: string,
  dice: () => string,
): HTMLElementTagNameMap[K] {
  const suyo = nodo(etiqueta, clase, dice());
  suyo.dataset.vivo = '';
  suyo.addEventListener('minuto', () => ponerTexto(suyo, dice()));
  return suyo;
}

export function avanzarVivos(): void {
  for (const uno of document.querySelectorAll('[data-vivo]'))
    uno.dispatchEvent(new Event('minuto'));
}

export function montarVivos(): void {
  setInterval(avanzarVivos, CADA_MINUTO);
}
