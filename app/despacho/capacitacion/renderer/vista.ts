// La capacitación de la gente del despacho, como la sabe la página: la lee «Tu cuenta» cada vez que se abre, y quien sólo
// la enseña la pide una vez.
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { GenteCapacitada, TrainingView } from '../comun/registros.ts';

/** Null mientras no se lea. */
export let capacitacionVista: GenteCapacitada | null = null;

const alCambiar: (() => void)[] = [];
export const alCambiarCapacitacion = (f: () => void): void => void alCambiar.push(f);

export function ponerCapacitacion(vista: TrainingView | null): void {
  if (!vista || !('personas' in vista)) return;
  capacitacionVista = vista;
  for (const f of alCambiar) f();
}

let pedida = false;

/** Si no se puede leer, no se vuelve a pedir. */
export async function pedirCapacitacion(): Promise<void> {
  if (pedida || capacitacionVista) return;
  pedida = true;
  ponerCapacitacion(await varemo.capacitacion().catch(() => null));
}
