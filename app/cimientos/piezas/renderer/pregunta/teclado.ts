// Escape cancela la pregunta o la forma en la que está el foco, y la foto puede contestarla por la persona.
import { seVeElGlobo } from '../botones/globo.ts';
import { $ } from '../nodo.ts';
import { seEnfoca } from '../teclado/lugar.ts';

const ACCION = '.boton-acento, .boton-vidrio.peligro';

/**
 * De aquí para afuera ya no es la forma: una hoja la cierra su Escape, y una vista no se deja con él. Desde la barra de
 * arriba, o sin foco, lo que se pregunta en otra parte no se cancela.
 */
const YA_ES_OTRA_COSA =
  '.hoja, .plegable, .plegable-cuerpo, .vista > *, [popover], #capa > *, body';
const ACABA_AHI = 'section, li, .fila-lista, .papel, .persona-fila, .te-espera-fila';

const cierres = new WeakMap<Element, () => void>();

/** Escape cierra esa forma, que no tiene «Cancelar». */
export const conEscape = (forma: Element, cerrar: () => void): void =>
  void cierres.set(forma, cerrar);

/** Cómo se cancela lo último que se abrió donde está el foco. El botón que borra lo escrito sólo se oprime queriendo. */
function cancelarDe(desde: Element): (() => void) | null {
  const pregunta = desde.closest('.pregunta-quita');
  // El último: antes puede haber otro, como «Elegir la carpeta».
  const suyos = pregunta?.querySelectorAll<HTMLElement>('.hoja-acciones > .boton-texto');
  const suyo = suyos && [...suyos].at(-1);
  if (pregunta) return suyo ? () => suyo.click() : null;
  for (let caja: Element | null = desde; caja; caja = caja.parentElement) {
    if (caja.matches(YA_ES_OTRA_COSA)) return null;
    if (cierres.has(caja)) return cierres.get(caja)!;
    const cancelar: HTMLElement | undefined = [...caja.querySelectorAll('button')].find(
      uno => uno.textContent === 'Cancelar' && uno.type !== 'reset' && seEnfoca(uno),
    );
    if (cancelar) return () => cancelar.click();
    if (caja.matches(ACABA_AHI)) return null;
  }
  return null;
}

/** Va antes que el Escape de las hojas: la hoja de alrededor se queda abierta. */
export function montarPreguntas(): void {
  document.addEventListener(
    'keydown',
    tecla => {
      if (tecla.key !== 'Escape' || seVeElGlobo()) return;
      const cancelar = cancelarDe(tecla.target as Element);
      if (!cancelar) return;
      tecla.preventDefault();
      tecla.stopImmediatePropagation();
      cancelar();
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
