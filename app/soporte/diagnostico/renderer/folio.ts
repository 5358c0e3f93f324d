// El folio, en la pantalla de lo que falló: la hoja se cierra y él se queda a la vista.
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, con } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { FolioDespues, Origen } from '../comun/registros.ts';
import { elFolio } from './pintar.ts';

const RENGLONES: Partial<Record<Origen, string>> = {
  preparar: '#linux-folio',
  instalar: '#instalar-folio',
};

/** Contesta dónde quedó escrito; null si esa pantalla no tiene un renglón para él. */
export function anotarFolio(
  origen: Origen | null,
  folio: string | null,
  aviso?: FolioDespues['aviso'],
): HTMLElement | null {
  const donde = RENGLONES[origen ?? 'preparar'];
  if (!donde || !(folio || aviso)) return null;
  const renglon = $(donde)!;
  renglon.classList.toggle('es-error', !folio);
  renglon.replaceChildren();
  if (folio)
    con(
      renglon,
      'Diagnóstico mandado. Tu folio: ',
      elFolio(folio),
      '. Con él te ayudamos en soporte.',
    );
  else renglon.textContent = `${aviso!.titulo}. ${aviso!.texto}`;
  ponerOculto(renglon, false);
  return renglon;
}
