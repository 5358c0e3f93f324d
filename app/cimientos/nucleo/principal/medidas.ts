// De qué tamaño nace la ventana.
import type { Tamano } from '../../../../escritorio/tipos.ts';

/** Lo que mide en esa pantalla: una más chica que la ventana escondería la caja de texto del chat. */
export function medidas(area: Tamano | null): Tamano & { minimo: Tamano } {
  const cabe = (medida: number, hay = 0) => (hay > 0 ? Math.min(medida, hay) : medida);
  return {
    ancho: cabe(1280, area?.ancho),
    alto: cabe(840, area?.alto),
    minimo: { ancho: cabe(1100, area?.ancho), alto: cabe(640, area?.alto) },
  };
}
