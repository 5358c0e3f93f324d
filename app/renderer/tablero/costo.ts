// «Lo que llevó cada papel» contra lo que se había presupuestado.
import type { PaperCostView } from '../../comun/fila/tablero/costo.ts';
import { nodo } from '../piezas/nodo.ts';
import { comoFunciona } from '../piezas/pliegues/pliegues.ts';
import { pastillas } from '../piezas/senales/pastillas.ts';
import { tabla } from './tabla.ts';

export function loQueLlevo(
  { resumen, columnas, filas, total, como }: PaperCostView,
  rubroDe: (clave: string) => string,
): HTMLElement[] {
  const deCada = filas.map(({ papel, rubro, arriba, celdas }) => ({
    nombre: [
      nodo('span', 'nombre-papel tal-cual', papel),
      nodo('small', '', rubroDe(rubro)),
      arriba && pastillas([{ texto: 'Arriba de lo presupuestado', tono: 'warn' }]),
    ],
    celdas,
    clase: arriba ? 'arriba' : '',
  }));
  return [
    pastillas(resumen),
    tabla(columnas, deCada),
    nodo('p', 'nota', total),
    comoFunciona(como),
  ];
}
