// Escape cancela la pregunta en la que está el foco, y la foto puede contestarla por la persona.
import { $ } from '../nodo.ts';

const ACCION = '.boton-acento, .boton-vidrio.peligro';

/** Va antes que el Escape de las hojas: la hoja de alrededor se queda abierta. */
export function montarPreguntas(): void {
  document.addEventListener(
    'keydown',
    tecla => {
      if (tecla.key !== 'Escape') return;
      const panel = (tecla.target as Element).closest('.pregunta-quita');
      const cancelar = panel?.querySelector<HTMLElement>('.hoja-acciones .boton-texto');
      if (!cancelar) return;
      tecla.preventDefault();
      tecla.stopImmediatePropagation();
      cancelar.click();
    },
    true,
  );
}

const seVe = (elemento: Element) => elemento.getClientRects().length > 0;

/** Oprime la acción de la pregunta abierta; contesta si la había y se veía. */
export function siDeLaPregunta(raiz: ParentNode = document): boolean {
  const paneles = [...raiz.querySelectorAll('.pregunta-quita')];
  const panel = paneles.findLast(seVe) ?? paneles.at(-1);
  const accion = panel
    ? panel.querySelector<HTMLElement>(ACCION)
    : $('#globo:popover-open .boton-acento');
  // Lo que no se ve no se puede oprimir.
  if (!accion || (panel && seVe(panel) && !seVe(accion))) return false;
  accion.click();
  return true;
}
