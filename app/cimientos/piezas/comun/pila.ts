// El orden de las hojas abiertas: la última que se abrió va al frente.

/** El nivel de una hoja que no dice el suyo. */
export const BASE = 50;
/** Las que siempre quedan encima: salen solas, una vez, y se contestan. */
export const ARRIBA: readonly string[] = ['letrero'];

export class Pila {
  /** De abajo hacia arriba. */
  ids: readonly string[] = [];

  /** Anota que una hoja se abrió o se cerró, donde quiera que esté. */
  visto(id: string, abierta: boolean): void {
    if (abierta === this.ids.includes(id)) return;
    this.ids = abierta ? [...this.ids, id] : this.ids.filter(otra => otra !== id);
  }

  get tope(): string | null {
    return this.ids.at(-1) ?? null;
  }

  debajoDe(id: string): string | null {
    return this.ids[this.ids.indexOf(id) - 1] ?? null;
  }

  deArribaAbajo(menos?: string): string[] {
    return this.ids.filter(id => id !== menos).reverse();
  }
}

/** El nivel de cada hoja abierta: cada una por encima de las que se abrieron antes. */
export function capas(
  ids: readonly string[],
  base: (id: string) => number = () => BASE,
  arriba: readonly string[] = ARRIBA,
): Map<string, number> {
  const niveles = new Map<string, number>();
  let anterior = Number.NEGATIVE_INFINITY;
  const enOrden = [
    ...ids.filter(id => !arriba.includes(id)),
    ...ids.filter(id => arriba.includes(id)),
  ];
  for (const id of enOrden) {
    anterior = Math.max(base(id), anterior + 1);
    niveles.set(id, anterior);
  }
  return niveles;
}
