// Cuántos hay en una sección, junto a su nombre, y el detalle de los que piden algo.
import { conComas } from '../../../texto/comun/cifras.ts';
import { ponerTexto } from '../comunes.ts';
import { nodo } from '../nodo.ts';

/** Verde al día, azul te toca, amarillo espera, rojo vencido; sin tono, sólo cuántos. */
export type TonoDeCuenta = '' | 'ok' | 'azul' | 'warn' | 'rojo';

export function ponerCuenta(
  cuenta: HTMLElement | null,
  texto: string | number,
  tono: TonoDeCuenta = '',
  detalle?: string | null,
  /** «gris» para lo que no es un aviso. */
  tonoDetalle: '' | 'gris' = '',
): void {
  if (!cuenta) return;
  ponerTexto(cuenta, typeof texto === 'number' ? conComas(texto) : texto);
  cuenta.className = `cuenta ${tono}`.trim();
  const junto = cuenta.nextElementSibling;
  const anterior = junto?.matches('.cuenta-detalle') ? junto : null;
  if (!detalle) {
    anterior?.remove();
    return;
  }
  const chip = anterior ?? nodo('span');
  chip.className = `cuenta-detalle ${tonoDetalle}`.trim();
  ponerTexto(chip, detalle);
  if (!anterior) cuenta.after(chip);
}
