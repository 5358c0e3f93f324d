// El avance de una auditoría, que el plugin lleva por ejercicio.
import { join } from 'node:path';
import { siCambio } from '../../carpetas/principal/si_cambio.ts';
import { esRegistro, registros } from '../../nucleo/comun/formas.ts';
import type { Avance } from '../comun/avance.ts';

/** Lo que dice `avance.json` de ese ejercicio. */
export function delEjercicio(dicho: unknown, ejercicio: string | null): Avance | null {
  const { ejercicios } = esRegistro(dicho) ? dicho : {};
  const suyo = esRegistro(ejercicios) && ejercicio ? ejercicios[ejercicio] : null;
  if (!esRegistro(suyo)) return null;
  return {
    ...suyo,
    rubros: registros(suyo.rubros),
    papeles: registros(suyo.papeles),
  } as unknown as Avance;
}

/** Con sus años es de lo más grande que se lee: se guardan pocos. */
const leido = siCambio(dicho => dicho, 2);

/** El de una auditoría que no está en el panel, en ese ejercicio. */
export const avanceDe = async (trabajo: string, ejercicio: string): Promise<Avance | null> =>
  delEjercicio(await leido(join(trabajo, '_control', 'avance.json')), ejercicio);
