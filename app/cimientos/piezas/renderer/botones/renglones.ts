// Los renglones con que una pregunta dice qué le llega al asistente, qué gasta y cómo se deshace.
import type { Renglon } from '../../../preguntas/comun/registros.ts';
import { con, negritas, nodo } from '../nodo.ts';

export const renglonesPregunta = (q: { renglones?: readonly Renglon[] }): HTMLElement[] =>
  (q.renglones ?? []).map(({ etiqueta, texto }) =>
    con(nodo('p', 'renglon-pregunta'), negritas(`${etiqueta}:`), ` ${texto}`),
  );
