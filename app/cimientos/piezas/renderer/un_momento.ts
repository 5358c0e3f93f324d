// Un renglón que dice cómo salió algo, y se va solo.
import { ponerRespuesta, ponerTexto } from './comunes.ts';

const DICE_MS = 3200;
const relojes = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>();

export interface ComoSeDice {
  falla?: boolean;
  /** Se queda hasta el siguiente intento; una falla, siempre. */
  dura?: boolean;
}

export function decirEn(
  renglon: HTMLElement,
  frase: string,
  { falla = false, dura = falla }: ComoSeDice = {},
): void {
  clearTimeout(relojes.get(renglon));
  ponerRespuesta(renglon, frase);
  renglon.classList.toggle('es-error', falla);
  if (!dura)
    relojes.set(
      renglon,
      setTimeout(() => ponerTexto(renglon, ''), DICE_MS),
    );
}
