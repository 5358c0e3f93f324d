// Lo que varias piezas le preguntan a la pantalla.

/** Si un elemento se ve: ni escondido, ni dentro de algo cerrado. */
export const enPantalla = (elemento: Element): boolean =>
  elemento.checkVisibility({ visibilityProperty: true });

/** La persona pidió menos movimiento en su sistema. */
export const menosMovimiento = matchMedia('(prefers-reduced-motion: reduce)');

/** Cómo se desplaza la vista: de un salto para quien pidió menos movimiento. */
export const comoDesplazar = (): ScrollBehavior => (menosMovimiento.matches ? 'instant' : 'smooth');

/** Corre cuando el siguiente cuadro ya se pintó: lo que puede esperar no lo atrasa. */
export const trasElCuadro = (f: () => void): void =>
  void requestAnimationFrame(() => setTimeout(f));

/** La misma función, a lo más una vez por cuadro por muchas veces que se pida. */
export function porCuadro(f: () => void): () => void {
  let pedido = false;
  return () => {
    if (pedido) return;
    pedido = true;
    requestAnimationFrame(() => {
      pedido = false;
      f();
    });
  };
}
