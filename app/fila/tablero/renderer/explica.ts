// «¿Por qué un papel tarda más que otro?», cerrado hasta que alguien lo pregunte.

import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import type { BoardExplanation, BoardTable } from '../comun/explica.ts';
import { tabla } from './tabla.ts';

const EL_TUYO = /\(el tuyo\)$/;

const bloque = ({ titulo, columnas, filas, nota }: BoardTable) =>
  con(
    nodo('div', 'explica-bloque'),
    nodo('h4', '', titulo),
    tabla(
      ['', ...columnas],
      filas.map(([nombre = '', ...celdas]) => ({
        nombre: [nombre],
        celdas: celdas.map(texto => ({ texto })),
        clase: EL_TUYO.test(nombre) ? 'el-tuyo' : '',
      })),
    ),
    nodo('p', 'nota nota-tabla', nota),
  );

/** `porUso`: la cuenta de Claude no tiene un límite en que quepan. */
export function explicacion(dicho: BoardExplanation, porUso: boolean): HTMLElement {
  const { titulo, parrafos, gasta, caben, planes, ventanas, fuente } = dicho;
  const tablas = [gasta, caben, planes].map(bloque);
  const chica = (texto: string | null) => texto && nodo('p', 'nota chica', texto);
  const delLimite = [con(nodo('div', 'explica-tablas'), ...tablas), chica(ventanas), chica(fuente)];
  return comoFunciona([...parrafos, ...(porUso ? [] : delLimite)], `¿${titulo}?`);
}
