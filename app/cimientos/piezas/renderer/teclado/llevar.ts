// Un botón que lleva a otra parte lleva la vista y también el foco: el siguiente Tab sigue desde ahí.
//
//   boton('liga', 'Verlos', () => llevarA($('#lista-revisar')))
import { zonaQueDesplaza } from '../desplazar.ts';
import { comoDesplazar } from '../pantalla.ts';
import { vecinos } from '../vecinos.ts';
import { SE_ENFOCA, SE_ESCRIBE, seEnfoca } from './lugar.ts';

/** Con ese lugar hasta arriba de lo que se ve, también se ve eso suyo. */
function seVeJunto(lugar: HTMLElement, suyo: HTMLElement): boolean {
  const zona = zonaQueDesplaza(lugar.parentElement) ?? document.documentElement;
  const tapan = [
    getComputedStyle(lugar).scrollMarginTop,
    getComputedStyle(zona).scrollPaddingTop,
    getComputedStyle(zona).scrollPaddingBottom,
  ].map(cuanto => Number.parseFloat(cuanto) || 0);
  const alto = suyo.getBoundingClientRect().bottom - lugar.getBoundingClientRect().top;
  return alto <= zona.clientHeight - tapan.reduce((suma, uno) => suma + uno, 0);
}

/**
 * Pone el foco en eso o en su primer botón, sin mover la vista. Donde se escribe sólo se entra queriendo, y a un botón que
 * quedaría fuera de la vista se llega con Tab.
 */
export function enfocarEn(
  lugar: HTMLElement,
  botones: Iterable<HTMLElement> = [lugar, ...lugar.querySelectorAll<HTMLElement>(SE_ENFOCA)],
): void {
  const primero = [...botones].find(uno => !uno.matches(SE_ESCRIBE) && seEnfoca(uno));
  const suyo = primero && seVeJunto(lugar, primero) ? primero : lugar;
  if (!suyo.matches(SE_ENFOCA)) suyo.tabIndex = -1;
  suyo.focus({ preventScroll: true });
}

/** Sigue la vista de camino, mientras nadie haga otra cosa. */
let seguir: (() => void) | null = null;
const yaLlego = () => {
  seguir = null;
};
for (const suceso of ['scrollend', 'keydown', 'pointerdown', 'wheel'])
  addEventListener(suceso, yaLlego, { capture: true, passive: true });

/** Lo que se pintó la detuvo a medio camino: sigue, si iba a alguna parte. */
export function seguirDeCamino(): boolean {
  seguir?.();
  return seguir !== null;
}

export function llevarA(
  lugar: HTMLElement | null | undefined,
  como: ScrollIntoViewOptions = { block: 'start' },
): void {
  if (!lugar) return;
  vecinos.destapar?.(lugar);
  seguir = () => lugar.scrollIntoView({ behavior: comoDesplazar(), ...como });
  seguir();
  enfocarEn(lugar);
}
