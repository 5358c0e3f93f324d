// Un renglón que dice cómo salió algo, y se va solo.
import { ponerTexto } from './comunes.ts';

const DICE_MS = 3200;
const relojes = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>();

/** Una falla se queda hasta el siguiente intento. */
export function decirEn(renglon: HTMLElement, frase: string, { falla = false } = {}): void {
  clearTimeout(relojes.get(renglon));
  ponerTexto(renglon, frase);
  renglon.classList.toggle('es-error', falla);
  if (!falla)
    relojes.set(
      renglon,
      setTimeout(() => ponerTexto(renglon, ''), DICE_MS),
    );
}
