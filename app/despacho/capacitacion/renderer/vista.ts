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

const OTRA_VEZ = 3 * 60_000;
let pedida = false;

/** Si la nube no contestó, se le vuelve a pedir en un rato. */
export async function pedirCapacitacion(): Promise<void> {
  if (pedida || capacitacionVista) return;
  pedida = true;
  const vista = await varemo.capacitacion().catch(() => null);
  ponerCapacitacion(vista);
  if (vista && !('error' in vista)) return;
  setTimeout(() => {
    pedida = false;
    void pedirCapacitacion();
  }, OTRA_VEZ);
}
