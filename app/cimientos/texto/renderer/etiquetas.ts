// La etiqueta corta que abre un párrafo se lee en negritas en toda la página, sin que cada pantalla
// tenga que acordarse.

import { negritas } from '../../piezas/renderer/nodo.ts';
import { type EtiquetaPintada, etiquetaPintada } from '../comun/etiquetas.ts';

/** Donde una etiqueta no lleva negritas, o ya lleva las suyas. */
const FUERA = [
  '#mensajes, .burbuja, .tuya, .cliente-carta',
  'textarea, input, select, option, button, label, [contenteditable]',
  'code, pre, .codigo, script, style, svg, .sky',
  'head, dt, th, h1, h2, h3, h4, strong, b, .chip, .cuenta, .celda-valor',
].join(', ');
/** Lo que una línea como «Quién la inspecciona:» puede presentar. */
const OPCIONES = '.segmento, [role="radiogroup"], .bloque-botones';
const NEGRITAS = 600;

/** Textos con etiqueta que todavía no se ven: se juzgan cuando aparecen. */
export const esperan = new Set<Text>();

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

/** Si la etiqueta de un texto debe ir en negritas. Sólo mira: no cambia la página. */
function juzgar(texto: Text, { resto }: EtiquetaPintada): boolean {
  const padre = texto.parentElement;
  esperan.delete(texto);
  if (!padre || !texto.isConnected || padre.closest(FUERA)) return false;
  if (!padre.checkVisibility()) {
    esperan.add(texto);
    return false;
  }
  if (Number(getComputedStyle(padre).fontWeight) >= NEGRITAS) return false;
  const bloque = bloqueDe(padre);
  return abreSuBloque(texto, bloque) && (resto.trim() !== '' || algoLeSigue(texto, bloque));
}

/** Los textos que empiezan con una etiqueta, con sus partes. */
export type Etiquetas = Map<Text, EtiquetaPintada>;

/** Apunta un texto si lo que dice empieza con una etiqueta. */
export function apuntar(texto: Text, dice: string, etiquetas: Etiquetas): void {
  const partes = etiquetaPintada(dice);
  if (partes) etiquetas.set(texto, partes);
  else esperan.delete(texto);
}

/** Juzga todas antes de escribir: así el navegador calcula los estilos una sola vez. */
export function ponerNegritas(etiquetas: Etiquetas): void {
  const buenas = [...etiquetas].filter(([texto, partes]) => juzgar(texto, partes));
  for (const [texto, { antes, etiqueta, resto }] of buenas) {
    texto.data = resto;
    if (antes) texto.before(antes);
    texto.before(negritas(etiqueta));
  }
}
