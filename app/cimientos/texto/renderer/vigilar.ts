// Todo lo que se pinta en la página pasa por las reglas de texto: lo que ya está, lo que llega y lo
// que cambia. Ninguna pantalla tiene que acordarse.
import { rotularCampo } from '../../piezas/renderer/campos/rotulos.ts';
import { porCuadro, trasElCuadro } from '../../piezas/renderer/pantalla.ts';
import { ATRIBUTOS, arreglarAyuda, arreglarTexto } from './comillas.ts';
import { apuntar, type Etiquetas, esperan, ponerNegritas } from './etiquetas.ts';

/** Lo que se lee al pasar por un elemento, o dentro de él antes de escribir. */
function ayudar(elemento: Element): void {
  arreglarAyuda(elemento);
  if (elemento.matches('.campo[placeholder], .numero > input[placeholder]'))
    rotularCampo(elemento as HTMLInputElement);
}

function recorrer(nodo: Node, etiquetas: Etiquetas): void {
  if (nodo.nodeType === Node.TEXT_NODE)
    apuntar(nodo as Text, arreglarTexto(nodo as Text), etiquetas);
  if (nodo.nodeType !== Node.ELEMENT_NODE) return;
  if ((nodo as Element).hasAttributes()) ayudar(nodo as Element);
  for (let hijo = nodo.firstChild; hijo; hijo = hijo.nextSibling) recorrer(hijo, etiquetas);
}

/** Aplica las reglas a unos nodos y a todo lo que tienen dentro. */
export function arreglar(nodos: Iterable<Node>): void {
  const etiquetas: Etiquetas = new Map();
  for (const nodo of nodos) recorrer(nodo, etiquetas);
  ponerNegritas(etiquetas);
}

/** Los cambios que muestran algo que estaba escondido. */
const MUESTRAN = ['hidden', 'open'];
const juzgarLosQueEsperan = porCuadro(() => arreglar([...esperan]));

/** Aplica las reglas a la raíz y a todo lo que en ella se pinte después. */
export function vigilar(raiz: Node): void {
  const observador = new MutationObserver(cambios => {
    // Lo que las reglas escriben ya está bien: verlo otra vez sería trabajo de más.
    observador.disconnect();
    const nodos: Node[] = [];
    let algoSeMostro = false;
    for (const { type, target, addedNodes, attributeName } of cambios) {
      if (type === 'childList') nodos.push(...addedNodes);
      else if (type === 'characterData') nodos.push(target);
      else if (MUESTRAN.includes(attributeName!)) algoSeMostro = true;
      else ayudar(target as Element);
    }
    try {
      arreglar(nodos);
    } finally {
      observar();
    }
    if (algoSeMostro && esperan.size > 0) juzgarLosQueEsperan();
  });
  const observar = () =>
    observador.observe(raiz, {
      subtree: true,
      childList: true,
      characterData: true,
      attributeFilter: [...ATRIBUTOS, ...MUESTRAN],
    });
  observar();
  // El panel que estaba detrás del chat agrandado vuelve sin que nada más se muestre.
  const tablero = document.querySelector('#tablero');
  if (tablero)
    new MutationObserver(juzgarLosQueEsperan).observe(tablero, { attributeFilter: ['class'] });
  // Lo que la página ya traía se lee bien desde antes: repasarlo no atrasa el primer cuadro.
  trasElCuadro(() => {
    observador.disconnect();
    arreglar([raiz]);
    observar();
  });
}
