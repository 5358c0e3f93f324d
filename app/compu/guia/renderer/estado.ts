// Lo último que se supo de los primeros pasos y de los de cada papel.

import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { EstadoDeGuia, ModoDeLoTuyo } from '../comun/estado.ts';
import type { MarcasDeGuia } from '../comun/puente.ts';

export const guia = {
  actual: null as EstadoDeGuia | null,
  /** Qué enseña su vista: los primeros pasos o los del papel de la persona. */
  modo: 'inicio' as 'inicio' | ModoDeLoTuyo,
};

const alCambiar: ((actual: EstadoDeGuia) => void)[] = [];

/** Corre con cada estado nuevo. */
export const alCambiarGuia = (f: (actual: EstadoDeGuia) => void): void => void alCambiar.push(f);

export function ponerGuia(actual: EstadoDeGuia | null): void {
  if (!actual) return;
  guia.actual = actual;
  for (const f of alCambiar) f(actual);
}

let salieron = 0;
let vigente = 0;

/** Una respuesta que salió antes y llega después no regresa los pasos a como estaban. */
async function pedir(pide: () => Promise<EstadoDeGuia>): Promise<EstadoDeGuia | null> {
  const este = ++salieron;
  const llego = await pide().catch(() => null);
  if (llego && este > vigente) {
    vigente = este;
    ponerGuia(llego);
  }
  return llego;
}

/** Los pregunta otra vez; si no se puede, contesta null y quedan como se vieron. */
export const leerGuia = (): Promise<EstadoDeGuia | null> => pedir(varemo.guia);

export const marcarGuia = (marcas: MarcasDeGuia): Promise<EstadoDeGuia | null> =>
  pedir(() => varemo.marcarGuia(marcas));
