// Una celda que cambió, en cualquier lista de cambios de un papel.
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { CeldaCambiada } from '../comun/cambio.ts';

/** Más largo que esto, lo de antes va en su propio renglón. */
const CORTO = 40;

/** Una celda con lo que decía y lo que dice. */
export function filaDeCelda(
  { celda, antes, ahora }: Pick<CeldaCambiada, 'celda' | 'antes' | 'ahora'>,
  nota: string,
): HTMLElement {
  const larga = antes.length + ahora.length > CORTO;
  const hoja = celda.lastIndexOf('!') + 1;
  return con(
    nodo('li', 'celda-cambiada'),
    // Si no cabe, se parte entre la hoja y su celda.
    con(nodo('span', 'celda-lugar tal-cual', celda.slice(0, hoja)), nodo('wbr'), celda.slice(hoja)),
    con(
      nodo('span', `celda-valor tal-cual${larga ? ' larga' : ''}`),
      antes && nodo('s', '', antes),
      antes && !larga && ' → ',
      ahora || '(vacía)',
    ),
    nodo('span', 'nota', nota),
  );
}
