// Lo que a la persona le sale plegado se abre en cuanto sale, como si lo picara: en la foto se ve lo que dice.

/** Cuándo no: la escena lo quiere como le sale a la persona. */
interface Cerrados {
  partes: () => boolean;
  avisos: () => boolean;
}

const AVISOS = ['claude-code-aviso', 'falla-actualizacion', 'que-cambio'];
const CERRADO = '[aria-expanded="false"]';

const dentro = (nodo: Node, que: string): HTMLElement[] =>
  nodo instanceof HTMLElement
    ? [...(nodo.matches(que) ? [nodo] : []), ...nodo.querySelectorAll<HTMLElement>(que)]
    : [];

export function abrirLoQueSale({ partes, avisos }: Cerrados): void {
  const vistas = new WeakSet<Element>();
  const abrirPartes = (nodo: Node) => {
    for (const boton of dentro(nodo, '.parte-boton')) {
      if (vistas.has(boton)) continue;
      vistas.add(boton);
      if (boton.matches(CERRADO) && !partes()) boton.click();
    }
  };
  const abrirAviso = (aviso: Element) => {
    if (!AVISOS.includes(aviso.id) || (aviso as HTMLElement).hidden || avisos()) return;
    aviso.querySelector<HTMLElement>(`:scope > .aviso-cabeza${CERRADO}`)?.click();
  };
  new MutationObserver(cambios => {
    for (const { type, target, addedNodes } of cambios)
      if (type === 'attributes') abrirAviso(target as Element);
      else
        for (const nodo of addedNodes) {
          abrirPartes(nodo);
          // Uno que ya se veía y dice otra cosa.
          if ((nodo as Element).matches?.('.aviso-cabeza')) abrirAviso(target as Element);
        }
  }).observe(document, { subtree: true, childList: true, attributeFilter: ['hidden'] });
}

/** La vista llega de una vez a donde va: nadie ve el camino. */
export function llegarDeUnaVez(): void {
  const deUna = (como: unknown) =>
    como && typeof como === 'object' ? { ...como, behavior: 'instant' } : como;
  for (const cual of ['scrollIntoView', 'scrollTo', 'scrollBy'] as const) {
    const mover = Element.prototype[cual] as (...a: unknown[]) => void;
    Object.assign(Element.prototype, {
      [cual](this: Element, ...a: unknown[]) {
        mover.apply(this, a.map(deUna));
      },
    });
  }
}
