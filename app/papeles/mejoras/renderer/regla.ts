// La regla general que una revisión le propone a quien hace Varemo: sale sola, ya que alguien la leyó entera aquí.
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { con, negritas, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';

/** Las que esta página ya dijo que se vieron, como estaban escritas. */
const dichas = new Set<string>();

export function reglaQueSale(id: string, regla: string): HTMLElement {
  const trabajo = laQueSeVe();
  const cual = `${trabajo}|${id}|${regla}`;
  // Puede no caber en la ventana: se leyó cuando se llega a su última palabra.
  const fin = nodo('span');
  const suya = con(
    nodo('p', 'nota-papel'),
    negritas('La regla que sale:'),
    ' ',
    talCual(regla),
    fin,
  );
  if (dichas.has(cual)) return suya;
  const vigia = new IntersectionObserver(vistas => {
    if (!vistas.some(una => una.isIntersecting)) return;
    vigia.disconnect();
    dichas.add(cual);
    void varemo
      .seVioLaRegla({ trabajo, id, regla })
      .then(dicho => 'error' in dicho && dichas.delete(cual))
      .catch(() => dichas.delete(cual));
  });
  vigia.observe(fin);
  return suya;
}
