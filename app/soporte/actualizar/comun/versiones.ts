// Los textos de versión de la aplicación: tres números, «0.0.14». Uno mal hecho es como si no estuviera.
import { comparar, partes } from '../../../cimientos/texto/comun/numeros.ts';

export { comparar, partes } from '../../../cimientos/texto/comun/numeros.ts';

/** El texto sin espacios a los lados, o null si no es una versión. */
export const version = (valor: unknown): string | null =>
  typeof valor === 'string' && partes(valor) ? valor.trim() : null;

/** Las que haya en esa lista, si es una lista. */
export const versiones = (lista: unknown): string[] =>
  Array.isArray(lista) ? lista.map(version).filter(una => una !== null) : [];

export const esta = (una: string | null, lista: readonly string[]): boolean =>
  lista.some(otra => comparar(una, otra) === 0);
