// La copia de una auditoría que lleva otra compu se ve en el panel de siempre, y de ella no se cambia nada. Quien
// pinta le pregunta a `soloVer`:
//
//   if (soloVer) return null;   // sólo se hace en la compu que la lleva
//   if (soloVer?.decide) …      // se decide desde aquí, y se aplica allá
//
// En una copia, todo botón y toda forma se esconden. El que sí sirve lo dice con su clase: `ver` si sólo enseña o abre
// algo, `a-distancia` si lo hace la compu que la lleva; una forma, `con-distancia`.
import type { SoloVer } from '../comun/copia.ts';

/** La copia a la vista; null si no se ve ninguna. */
export let soloVer: SoloVer | null = null;

/** De cuál auditoría es lo que alguien escribe: de la que llevan varias compus se ve la copia que llegó al último. */
export const deCualEs = (trabajo: string, ejercicio: string | null): string =>
  soloVer ? `${soloVer.empresa} ${ejercicio}` : trabajo;

/** La compu que aplica lo que se decide de toda la auditoría; null si no se ve una copia. */
export const quienAplica = () => soloVer?.deTodas ?? soloVer;

/** Se ve la pantalla del despacho: su lista o una copia que se abrió de ella, nunca la auditoría abierta. */
export let enDespacho = false;

const alCambiar: (() => void)[] = [];

/** Corre antes de pintar cada copia, y al dejar de verla. */
export const alCambiarCopia = (f: () => void): void => void alCambiar.push(f);

/** De las dos maneras, el asistente de la abierta no acompaña a lo que se ve. */
function marcar(): void {
  document.body.classList.toggle('solo-ver', soloVer !== null);
  document.body.classList.toggle('en-despacho', enDespacho || soloVer !== null);
}

/** Sólo `visor.ts` la cambia, con el registro que pinta. */
export function ponerSoloVer(suya: SoloVer | null): void {
  if (suya === soloVer) return;
  soloVer = suya;
  marcar();
  for (const f of alCambiar) f();
}

export function ponerEnDespacho(si: boolean): void {
  enDespacho = si;
  marcar();
}
