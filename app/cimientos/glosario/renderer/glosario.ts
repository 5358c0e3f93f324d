// Las palabras de Varemo dentro de lo que el asistente escribe: la primera de cada mensaje lleva una
// raya discreta. El texto no cambia, así que se copia igual que sin ella.

import { nodo } from '../../piezas/renderer/nodo.ts';
import { arreglarTexto } from '../../texto/renderer/comillas.ts';
import { encontrar, type Glosario, preparar } from '../comun/glosario.ts';

/** El de la página; vacío hasta que se lee. */
export let glosario: Glosario = preparar([]);

/** Código, ligas, botones, cajas y nombres nunca se subrayan; de una pregunta, sólo lo que explica. */
const NUNCA = [
  'code, pre, .codigo, a, button, textarea, input, select, .termino, .tal-cual',
  '.pregunta-titulo, .pregunta-botones, .pregunta-caja, .pregunta-hecha',
].join(', ');

/** Subraya cada palabra en su primera aparición dentro de `raiz`, menos las de `vistas`; contesta cuántas. */
export function subrayar(
  raiz: Element | null,
  listo: Glosario | null = glosario,
  vistas = new Set<number>(),
): number {
  if (!raiz || !listo?.re) return 0;
  const textos: Text[] = [];
  const camino = document.createTreeWalker(
    raiz,
    NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT,
    donde =>
      donde instanceof Element && donde.matches(NUNCA)
        ? NodeFilter.FILTER_REJECT
        : NodeFilter.FILTER_ACCEPT,
  );
  while (camino.nextNode()) if (camino.currentNode instanceof Text) textos.push(camino.currentNode);

  const habia = vistas.size;
  for (const texto of textos) {
    // Como se lee: con «corrida» ya aparte, «corrida 20261009-170000» o «corrida en frío» se quedarían así.
    const halladas = encontrar(arreglarTexto(texto), listo, vistas);
    if (halladas.length === 0) continue;
    const partes: (string | Node)[] = [];
    let escrito = 0;
    for (const { desde, hasta, i } of halladas) {
      const marca = nodo('span', 'termino', texto.data.slice(desde, hasta));
      marca.dataset.i = String(i);
      partes.push(texto.data.slice(escrito, desde), marca);
      escrito = hasta;
    }
    texto.replaceWith(...partes, texto.data.slice(escrito));
  }
  return vistas.size - habia;
}

/** Una parte de `raiz` se pintó de nuevo: lo que en lo demás ya tiene su raya no la lleva otra vez. */
export function subrayarLoNuevo(raiz: Element): void {
  const marcas = [...raiz.querySelectorAll<HTMLElement>('.termino')];
  subrayar(raiz, glosario, new Set(marcas.map(({ dataset }) => Number(dataset.i))));
}

/** Estrena el glosario y subraya lo que ya estaba pintado: el chat, y lo que el panel explica. */
export function ponerGlosario(entradas: unknown): void {
  glosario = preparar(entradas);
  for (const pintado of document.querySelectorAll(
    '#mensajes :is(.burbuja.suya, .pregunta), .con-glosario',
  ))
    subrayar(pintado);
}
