// En el renglón de un pendiente, lo que ya contestaron: se lee antes de aceptar lo recomendado.
import { con, nodo, talCual } from '../../piezas/renderer/nodo.ts';
import type { Dijeron } from '../comun/dijeron.ts';

export const notaDeLoQueDijeron = ({ quien, texto }: Dijeron): HTMLElement =>
  con(
    nodo('p', 'nota nota-papel'),
    `${quien} contestó: “`,
    talCual(texto.replace(/[.\s]*$/, '')),
    '”.',
  );
