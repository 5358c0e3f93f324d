// «Lo que llevó cada papel» contra lo que se había presupuestado.

import { nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import type { PaperCostView } from '../comun/costo.ts';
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
