// Lo que falta en una forma se dice antes de preguntar nada.
import type { Mensaje } from '../../../../cimientos/piezas/renderer/campos/formas.ts';
import type { PanelDePregunta } from '../../../../cimientos/piezas/renderer/pregunta/pregunta.ts';

/** Si falta, la frase que lo dice y dónde se escribe. */
export type Caso = readonly [falta: boolean, dice: string, campo: HTMLElement | null];

/** Dice lo primero, con el cursor donde va. */
export function faltaAlgo(
  casos: readonly Caso[],
  mensaje: Mensaje,
  panel: PanelDePregunta | null,
): boolean {
  const [, dice = '', campo] = casos.find(([falta]) => falta) ?? [];
  if (dice) panel?.cerrarPregunta?.();
  mensaje.decir(dice, dice !== '');
  campo?.focus();
  return dice !== '';
}
