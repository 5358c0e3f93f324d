// Para picar como una persona en las pruebas y las fotos: el clic le llega a lo que se quiso picar, o a nadie.

/**
 * Corre en la página, justo antes del clic; viaja escrita, y sólo conoce lo que recibe. Si mientras la página se acomodó
 * y el clic cae en otra cosa, no la abre ni la cierra. `acerto()` dice después si le llegó a `elemento`, o a lo que con
 * ese `selector` tomó su lugar, y deja de cuidarlo. `seSabe`: lo que tiene que haberle llegado.
 */
export function apuntar(
  elemento: Element,
  selector: string,
  seSabe: 'click' | 'pointerdown' = 'click',
): void {
  const deja = new AbortController();
  let llego = false;
  const oir = (suceso: Event) => {
    // El clic a un letrero lo repite el navegador en su campo, y la página pica otros botones por su cuenta.
    if (llego || !suceso.isTrusted) return;
    const en = suceso.target as Element;
    const suyo = elemento.isConnected ? elemento : en.closest?.(selector);
    if (suyo?.contains(en)) {
      llego = suceso.type === seSabe;
      return;
    }
    suceso.stopImmediatePropagation();
    suceso.preventDefault();
  };
  for (const cual of ['pointerdown', 'mousedown', 'click'])
    addEventListener(cual, oir, { capture: true, signal: deja.signal });
  Object.assign(globalThis, {
    acerto() {
      deja.abort();
      return llego;
    },
  });
}
