// Los renglones con que una pregunta dice qué le llega al asistente, qué gasta y cómo se deshace.
import type { Renglon } from '../../../comun/preguntas/registros.ts';
import { nodo } from '../nodo.ts';

export function renglonesPregunta(q: { renglones?: readonly Renglon[] }): HTMLElement[] {
  return (q.renglones ?? []).map(({ etiqueta, texto }) => {
    const renglon = nodo('p', 'renglon-pregunta');
    renglon.append(nodo('strong', 'etiqueta-renglon', etiqueta), `: ${texto}`);
    return renglon;
  });
}
