// Lo que toda revisión pregunta de la página: qué se ve, cómo se llama y dónde está.

/** Lo de un “¿Cómo funciona?” cerrado tiene lugar en la página, pero no se pinta. */
export const PLEGADO = 'details:not([open]) > :not(summary)';
/** Lo escondido, lo decorativo y lo que es sólo para el lector de pantalla. */
export const ESCONDIDO = '[hidden], .sky, .oculto';
/** Lo que escribieron la persona, su cliente o el asistente en sus datos. */
export const AJENO =
  '.tuya, .tal-cual:not(.burbuja), .codigo, blockquote, table, code, pre, textarea, script, style';

export const todos = (selector: string, raiz: ParentNode = document): HTMLElement[] => [
  ...raiz.querySelectorAll<HTMLElement>(selector),
];

export const conCaja = (elemento: Element): boolean => elemento.getClientRects().length > 0;

/** Contesta si algo se ve, estando o no en la parte desplazada. Recuerda: sirve para una revisión. */
export function crearSeVe(fuera: string): (elemento: Element) => boolean {
  const vistos = new Map<Element, boolean>();
  return elemento => {
    let seVe = vistos.get(elemento);
    if (seVe === undefined) {
      seVe =
        conCaja(elemento) &&
        getComputedStyle(elemento).visibility !== 'hidden' &&
        !elemento.closest(fuera);
      vistos.set(elemento, seVe);
    }
    return seVe;
  };
}

export const limpio = (texto: string | null | undefined): string =>
  (texto ?? '').trim().replace(/\s+/g, ' ');
export const corto = (elemento: Element | null | undefined, largo: number): string =>
  limpio(elemento?.textContent).slice(0, largo);
/** El nombre con que se dice un botón: su etiqueta, su texto o, si no tiene, sus clases. */
export const nombre = (elemento: Element): string =>
  limpio(
    elemento.getAttribute('aria-label') || elemento.textContent?.trim() || elemento.className,
  ).slice(0, 30);
/** El id de donde está; los que llevan número cambian cada vez que se pinta, y lo mismo se diría en cada foto. */
export function idDe(elemento: Element): string {
  let suyo = elemento.closest('[id]:not([id=""])');
  while (suyo && /-\d+$/.test(suyo.id))
    suyo = suyo.parentElement?.closest('[id]:not([id=""])') ?? null;
  return suyo?.id ?? '?';
}

/** El texto como se lee en pantalla: sin lo que no se pinta y con sus renglones. */
// biome-ignore lint/performance/useDomNodeTextContent: se revisa lo que la persona ve.
export const seLee = (elemento: HTMLElement): string => elemento.innerText;

export const caja = (elemento: Element): DOMRect => elemento.getBoundingClientRect();
export const px = (medida: string): number => Number.parseFloat(medida);
export const hayTexto = (nodo: Node): boolean => Boolean(nodo.textContent?.trim());
export const esTexto = (nodo: Node): nodo is Text => nodo.nodeType === Node.TEXT_NODE;
export const esElemento = (nodo: Node): nodo is HTMLElement => nodo.nodeType === Node.ELEMENT_NODE;

/** Los textos con algo escrito, en el orden de la página. */
export function textos(raiz: Node = document.body): Text[] {
  const paseo = document.createTreeWalker(raiz, NodeFilter.SHOW_TEXT);
  const hallados: Text[] = [];
  while (paseo.nextNode())
    if (hayTexto(paseo.currentNode)) hallados.push(paseo.currentNode as Text);
  return hallados;
}

/** Las cajas de cada renglón de un texto. */
export function renglonesDe(nodo: Node): DOMRect[] {
  const tramo = document.createRange();
  tramo.selectNodeContents(nodo);
  return [...tramo.getClientRects()];
}

/** Cuánto se enciman dos cajas a lo ancho y a lo alto. */
export const encima = (a: DOMRect, b: DOMRect): { x: number; y: number } => ({
  x: Math.min(a.right, b.right) - Math.max(a.left, b.left),
  y: Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top),
});

/** Cada frase una vez, en su primer lugar. */
export const distintos = (frases: Iterable<string>): string[] => [...new Set(frases)];
