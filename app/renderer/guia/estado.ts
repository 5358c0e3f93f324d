// Lo último que se supo de los primeros pasos y de los de cada papel.
import type { EstadoDeGuia, ModoDeLoTuyo } from '../../comun/guia/estado.ts';
import type { MarcasDeGuia } from '../../comun/guia/puente.ts';
import { varemo } from '../puente.ts';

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

/** La pregunta otra vez; si no se puede, contesta null y queda la de antes. */
export async function leerGuia(): Promise<EstadoDeGuia | null> {
  const leida = await varemo.guia().catch(() => null);
  ponerGuia(leida);
  return leida;
}

export async function marcarGuia(marcas: MarcasDeGuia): Promise<void> {
  ponerGuia(await varemo.marcarGuia(marcas).catch(() => null));
}
