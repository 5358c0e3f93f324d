// La etiqueta corta que abre un párrafo se lee en negritas en toda la página, sin que cada pantalla
// tenga que acordarse.
import { type EtiquetaPintada, etiquetaPintada } from '../../comun/texto/etiquetas.ts';
import { negritas } from '../piezas/nodo.ts';
import { porCuadro } from '../piezas/pantalla.ts';

/** Donde una etiqueta no lleva negritas, o ya lleva las suyas. */
const FUERA = [
  '#mensajes, .burbuja, .tuya, .cliente-carta',
  'textarea, input, select, option, button, label, [contenteditable]',
  'code, pre, .codigo, script, style, svg, .sky',
  'dt, th, h1, h2, h3, h4, strong, b, .chip, .cuenta',
].join(', ');
/** Lo que una línea como «Quién la inspecciona:» puede presentar. */
const OPCIONES = '.segmento, [role="radiogroup"], .bloque-botones';
const NEGRITAS = 600;

/** Textos con etiqueta que todavía no se ven: se juzgan cuando aparecen. */
const esperan = new Set<Text>();

function bloqueDe(elemento: Element): Element {
  let bloque = elemento;
  while (bloque !== document.body && getComputedStyle(bloque).display === 'inline')
    bloque = bloque.parentElement!;
  return bloque;
}

function abreSuBloque(texto: Text, bloque: Element): boolean {
  const textos = document.createTreeWalker(bloque, NodeFilter.SHOW_TEXT);
  while (textos.nextNode()) {
    const otro = textos.currentNode as Text;
    if (otro === texto) return true;
    if (/\S/.test(otro.data) && !otro.parentElement?.closest('svg')) return false;
  }
  return false;
}

function algoLeSigue(texto: Text, bloque: Element): boolean {
  let rama: Node = texto;
  while (rama.parentNode !== bloque) rama = rama.parentNode!;
  for (let otra = rama.nextSibling; otra; otra = otra.nextSibling)
    if (otra.nodeType !== Node.COMMENT_NODE && otra.textContent?.trim()) return true;
  return bloque.matches('li') || bloque.nextElementSibling?.matches(OPCIONES) === true;
}

/** La etiqueta que un texto debe llevar en negritas, o null. Sólo mira: no cambia la página. */
function juzgar(texto: Text): EtiquetaPintada | null {
  const hallada = etiquetaPintada(texto.data);
  const padre = texto.parentElement;
  if (!hallada || !padre || !texto.isConnected || padre.closest(FUERA)) {
    esperan.delete(texto);
    return null;
  }
  if (!padre.checkVisibility()) {
    esperan.add(texto);
    return null;
  }
  esperan.delete(texto);
  if (Number(getComputedStyle(padre).fontWeight) >= NEGRITAS) return null;
  const bloque = bloqueDe(padre);
  if (!abreSuBloque(texto, bloque)) return null;
  return hallada.resto.trim() || algoLeSigue(texto, bloque) ? hallada : null;
}

/** Juzga todos los textos antes de escribir: así el navegador calcula los estilos una sola vez. */
function etiquetar(textos: Iterable<Text>): void {
  const halladas = [...textos].map(texto => ({ texto, hallada: juzgar(texto) }));
  for (const { texto, hallada } of halladas) {
    if (!hallada) continue;
    texto.data = hallada.resto;
    if (hallada.antes) texto.before(hallada.antes);
    texto.before(negritas(hallada.etiqueta));
  }
}

function reunir(nodo: Node, textos: Set<Text>): void {
  const todos = document.createTreeWalker(nodo, NodeFilter.SHOW_TEXT);
  if (nodo instanceof Text) textos.add(nodo);
  while (todos.nextNode()) textos.add(todos.currentNode as Text);
}

/** Pone en negritas las etiquetas de un nodo y de lo que tiene dentro. */
export function etiquetaEnNegritas(nodo: Node): void {
  const textos = new Set<Text>();
  reunir(nodo, textos);
  etiquetar(textos);
}

const reintentar = porCuadro(() => etiquetar([...esperan]));

/** Pone en negritas las etiquetas de la página y las de lo que se pinte o se muestre después. */
export function vigilarEtiquetas(): void {
  etiquetaEnNegritas(document.body);
  const observador = new MutationObserver(cambios => {
    const textos = new Set<Text>();
    let algoSeMostro = false;
    for (const { type, target, addedNodes } of cambios) {
      if (type === 'attributes') algoSeMostro = true;
      else if (type === 'characterData') reunir(target, textos);
      else for (const nodo of addedNodes) reunir(nodo, textos);
    }
    etiquetar(textos);
    observador.takeRecords();
    if (algoSeMostro && esperan.size > 0) reintentar();
  });
  observador.observe(document.body, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ['hidden', 'open'],
  });
}
