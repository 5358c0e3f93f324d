// El anillo de la preparación: un arco por paso, que se pinta según cómo va.

import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { PASOS_LINUX } from '../comun/pasos.ts';

/** Cómo va un paso; vacío es que todavía no le toca. */
export type Marca = 'hecho' | 'actual' | 'fallo' | '';

const RADIO = 62;
const HUECO = 14;

const circulo = (atributos: Record<string, string>): SVGCircleElement => {
  const suyo = document.createElementNS('http://www.w3.org/2000/svg', 'circle');
  const todos = { cx: '70', cy: '70', r: String(RADIO), ...atributos };
  for (const [nombre, valor] of Object.entries(todos)) suyo.setAttribute(nombre, valor);
  return suyo;
};

export function armarAnillo(): void {
  const cada = 360 / PASOS_LINUX.length;
  const arcos = PASOS_LINUX.map((_, i) =>
    circulo({
      class: 'linux-arco',
      pathLength: '360',
      'stroke-dasharray': `${cada - HUECO} 360`,
      // Empieza arriba; la mitad del hueco queda de cada lado.
      transform: `rotate(${i * cada + HUECO / 2 - 90} 70 70)`,
    }),
  );
  const punto = circulo({ class: 'linux-vuelta', cy: String(70 - RADIO), r: '4' });
  $('#linux-anillo')!.replaceChildren(...arcos, punto);
}

export function pintarAnillo(marcas: readonly Marca[]): void {
  for (const [i, arco] of document.querySelectorAll<SVGElement>('.linux-arco').entries())
    arco.dataset.marca = marcas[i];
}
