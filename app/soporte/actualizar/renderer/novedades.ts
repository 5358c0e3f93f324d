// Lo que trae una versión, en renglones: en su letrero, en «Ya tienes…» y en «Lo nuevo de Varemo».
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { con, nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { Novedad } from '../comun/registros.ts';

export const renglonDe = (
  { titulo, texto }: Novedad,
  pastilla?: Quiza<Node>,
  detalle?: string,
): HTMLElement =>
  con(
    nodo('li'),
    renglonTitulo(nodo('b', '', titulo), pastilla),
    texto && nodo('p', 'nota', texto),
    detalle && nodo('p', 'detalle', detalle),
  );

/** `cuantas` dice las que ya no caben y dónde están. */
export const renglonesDe = (
  novedades: readonly Novedad[],
  mas: number,
  cuantas: (dicho: string) => string,
): HTMLElement[] => [
  ...novedades.map(una => renglonDe(una)),
  ...(mas > 0
    ? [
        con(
          nodo('li'),
          nodo('p', 'nota chica', cuantas(mas === 1 ? 'Y una cosa más' : `Y ${mas} cosas más`)),
        ),
      ]
    : []),
];
