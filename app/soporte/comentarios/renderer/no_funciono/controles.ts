// Qué es un control, cuáles no cuentan y qué se sabe de cada uno.
import { SE_REPITE } from '../../../../cimientos/piezas/renderer/botones/dobleclic.ts';
import type { BotonVisto } from '../../comun/registros.ts';

export const SE_PICA =
  'button, summary, [role="button"], [role="tab"], [role="radio"], [role="menuitem"]';

const APAGADOS = ':disabled, [disabled], [aria-disabled="true"]';
const YA_ESCOGIDOS =
  '[aria-checked="true"], [aria-selected="true"], [aria-pressed="true"], [aria-current], .actual';
/** Ni el control ni nada que lo encierre. */
export const NO_CUENTA = `${SE_REPITE}, #globo, ${APAGADOS}, ${YA_ESCOGIDOS}`;

/** Donde un control dice su nombre sin lo que cambia a su lado, como una cuenta. */
const SU_ROTULO = '.plegable-nombre, .rotulo, .aviso-rotulo, .textos > :first-child';

/** Cambian solos: nunca son una respuesta. */
const RELOJES = ['data-espera-lleva'];

const MAX_DENTRO = 8;

/** El control que se picó, o null si ahí un clic de más no dice nada. */
export function delBoton(picado: Element | null): HTMLElement | null {
  const control = picado?.closest<HTMLElement>(SE_PICA) ?? null;
  return control?.closest(NO_CUENTA) ? null : control;
}

/** De cada atributo cuenta lo que decía al empezar: si acaba igual, no fue un cambio. */
export function cambioAlgo(cambios: readonly MutationRecord[]): boolean {
  const vistos = new Map<Node, Set<string>>();
  return cambios.some(({ type, target, attributeName, oldValue }) => {
    if (type !== 'attributes') return true;
    const cual = attributeName!;
    const suyos = vistos.get(target) ?? new Set();
    if (RELOJES.includes(cual) || suyos.has(cual)) return false;
    vistos.set(target, suyos.add(cual));
    return (target as Element).getAttribute(cual) !== oldValue;
  });
}

export function datosDe(control: HTMLElement): BotonVisto {
  const dentro: string[] = [];
  for (let caja = control.parentElement; caja; caja = caja.parentElement)
    if (caja.id && dentro.length < MAX_DENTRO) dentro.push(caja.id);
  const texto = (control.querySelector(SU_ROTULO) ?? control).textContent ?? '';
  return {
    texto: texto.replace(/\s+/g, ' ').trim(),
    aria: control.ariaLabel ?? '',
    id: control.id,
    dentro,
  };
}
