// La evidencia de los papeles y los riesgos, en palabras: el programa decide, aquí sólo se dice.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Lectura } from '../../piezas/comun/lectura.ts';
import { type LaEvidencia, verFuerza } from './fuerza.ts';
import { type LosRiesgos, verRiesgos } from './riesgos.ts';

export interface Evidencia {
  semaforo: LaEvidencia | null;
  riesgos: LosRiesgos | null;
}

export function verEvidencia(
  { evidencia }: Readonly<Record<string, unknown>>,
  { cerrado = false }: Lectura = {},
): Evidencia | null {
  if (!esRegistro(evidencia)) return null;
  const semaforo = verFuerza(evidencia.semaforo);
  const riesgos = verRiesgos(evidencia.riesgos, cerrado);
  return semaforo || riesgos ? { semaforo, riesgos } : null;
}
