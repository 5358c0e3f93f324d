// El orden de las hojas abiertas: la última que se abrió va al frente.

/** El nivel de una hoja que no dice el suyo. */
export const BASE = 50;
/** Las que siempre quedan encima: salen solas, una vez, y se contestan. */
export const ARRIBA: readonly string[] = ['letrero'];

const alFinal = (ids: readonly string[], cuales: readonly string[]): string[] => [
  ...ids.filter(id => !cuales.includes(id)),
  ...ids.filter(id => cuales.includes(id)),
];

export class Pila {
  /** De abajo hacia arriba. */
  ids: readonly string[] = [];

  /** Anota que una hoja se abrió o se cerró, donde quiera que esté. */
  visto(id: string, abierta: boolean): void {
    if (abierta === this.ids.includes(id)) return;
    const las = this.ids.filter(otra => otra !== id);
    if (abierta) las.push(id);
    // Una que se abre debajo del letrero no es la que se ve.
    this.ids = abierta ? alFinal(las, ARRIBA) : las;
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
  for (const id of alFinal(ids, arriba)) {
    anterior = Math.max(base(id), anterior + 1);
    niveles.set(id, anterior);
  }
  return niveles;
}
