// El avance de una auditoría, que el plugin lleva por ejercicio.
import { join } from 'node:path';
import { puerta } from '../../carpetas/principal/puerta.ts';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import type { Avance } from '../comun/avance.ts';

/** Lo que dice `avance.json` de ese ejercicio. */
export function delEjercicio(dicho: unknown, ejercicio: string | null): Avance | null {
  const { ejercicios } = esRegistro(dicho) ? dicho : {};
  const suyo = esRegistro(ejercicios) && ejercicio ? ejercicios[ejercicio] : null;
  if (!esRegistro(suyo)) return null;
  const lista = (valor: unknown) => (Array.isArray(valor) ? valor.filter(esRegistro) : []);
  return { ...suyo, rubros: lista(suyo.rubros), papeles: lista(suyo.papeles) } as unknown as Avance;
}

/** El de una auditoría que no está en el panel, en ese ejercicio. */
export const avanceDe = async (trabajo: string, ejercicio: string): Promise<Avance | null> =>
  delEjercicio(await puerta.leerJson(join(trabajo, '_control', 'avance.json')), ejercicio);
