// Un botón que lleva a otra parte lleva la vista y también el foco: el siguiente Tab sigue desde ahí.
//
//   boton('liga', 'Verlos', () => llevarA($('#lista-revisar')))
import { comoDesplazar } from '../pantalla.ts';
import { vecinos } from '../vecinos.ts';
import { SE_ENFOCA, SE_ESCRIBE, seEnfoca } from './lugar.ts';

/** Pone el foco en eso o en su primer botón, sin mover la vista. Donde se escribe sólo se entra queriendo. */
export function enfocarEn(lugar: HTMLElement): void {
  const botones = [lugar, ...lugar.querySelectorAll<HTMLElement>(SE_ENFOCA)];
  const primero = botones.find(uno => !uno.matches(SE_ESCRIBE) && seEnfoca(uno));
  if (!primero) lugar.tabIndex = -1;
  (primero ?? lugar).focus({ preventScroll: true });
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
