// Las tablas de «Cómo trabaja cada papel». En un panel angosto, el nombre de cada renglón va arriba y sus
// cifras abajo, cada una con el título de su columna.
import { con, nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';

export interface Celda {
  texto: string;
  /** En chico, debajo. */
  detalle?: string | undefined;
}

export interface Fila {
  nombre: readonly Quiza<Node | string>[];
  celdas: readonly Celda[];
  clase?: string;
}

export function tabla(
  [primera = '', ...columnas]: readonly string[],
  filas: readonly Fila[],
): HTMLElement {
  const titulos = columnas.map(titulo => nodo('th', '', titulo));
  const cabeza = con(nodo('tr'), nodo('th', 'vacia', primera), ...titulos);
  const cuerpo = filas.map(({ nombre, celdas, clase = '' }) =>
    con(
      nodo('tr', clase),
      con(nodo('th'), ...nombre),
      ...celdas.map(({ texto, detalle }, i) => {
        const celda = con(nodo('td'), texto, detalle && nodo('small', '', detalle));
        celda.dataset.columna = columnas[i];
        return celda;
      }),
    ),
  );
  const entera = con(nodo('table'), con(nodo('thead'), cabeza), con(nodo('tbody'), ...cuerpo));
  return con(nodo('div', 'tabla-trabaja'), entera);
}
