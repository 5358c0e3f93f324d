// El avance de una auditoría, que el plugin lleva por ejercicio.
import { join } from 'node:path';
import { ultimoEjercicio } from '../../comun/nucleo/altas.ts';
import { esRegistro } from '../../comun/nucleo/formas.ts';
import type { Alta } from '../../comun/nucleo/registros.ts';
import type { Avance } from '../../comun/panel/avance.ts';
import { puerta } from '../carpetas/puerta.ts';

/** Lo que dice `avance.json` de ese ejercicio. */
export function delEjercicio(dicho: unknown, ejercicio: string | null): Avance | null {
  const { ejercicios } = esRegistro(dicho) ? dicho : {};
  const suyo = esRegistro(ejercicios) && ejercicio ? ejercicios[ejercicio] : null;
  if (!esRegistro(suyo)) return null;
  const lista = (valor: unknown) => (Array.isArray(valor) ? valor.filter(esRegistro) : []);
  return { ...suyo, rubros: lista(suyo.rubros), papeles: lista(suyo.papeles) } as unknown as Avance;
}

/** El del último ejercicio de una auditoría que no está en el panel. */
export const avanceDe = async (trabajo: string, alta: Alta): Promise<Avance | null> =>
  delEjercicio(
    await puerta.leerJson(join(trabajo, '_control', 'avance.json')),
    ultimoEjercicio(alta),
  );
