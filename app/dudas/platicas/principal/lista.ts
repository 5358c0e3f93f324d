// La lista de pláticas de una auditoría. Se trae de su carpeta y, desde ahí, se cambia de un solo paso: dos
// peticiones no se pisan.
import { dirname, join } from 'node:path';
import { idDeSesion } from '../../../asistente/sesiones/principal/proceso/rastro.ts';
import * as cuadernos from '../../../cimientos/carpetas/principal/cuadernos.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { ClarificationEntry } from '../comun/aclaraciones.ts';

const ruta = (trabajo: string) => join(trabajo, '_control', 'aclaraciones.json');

/**
 * Hay que hacerlo antes de leerla o de cambiarla; falla si su carpeta no contesta. Una dañada se aparta
 * antes de escribir otra: dice qué pláticas hay que borrar.
 */
export const traerLista = (trabajo: string): Promise<boolean> =>
  cuadernos.traerLista(ruta(trabajo));

export function leerLista(trabajo: string): ClarificationEntry[] {
  const lista = cuadernos.leerJson(ruta(trabajo));
  return Array.isArray(lista) ? lista.filter(una => esRegistro(una) && idDeSesion(una.id)) : [];
}

const guardarLista = (trabajo: string, lista: readonly ClarificationEntry[]): void =>
  cuadernos.poner(ruta(trabajo), JSON.stringify(lista, null, 1));

/** Falla si no quedó en el disco, y entonces tampoco en la lista. */
export async function agregarAclaracion(trabajo: string, entrada: ClarificationEntry) {
  guardarLista(trabajo, [...leerLista(trabajo), entrada]);
  if (await cuadernos.asentado(dirname(ruta(trabajo)))) return;
  guardarLista(
    trabajo,
    leerLista(trabajo).filter(({ id }) => id !== entrada.id),
  );
  throw new Error('su lista no se pudo guardar');
}

/** Cambia una y la contesta como quedó; null si no está en la lista. */
export function tocarAclaracion(
  trabajo: string,
  id: string,
  cambios: Partial<ClarificationEntry>,
): ClarificationEntry | null {
  const lista = leerLista(trabajo);
  const una = lista.find(entrada => entrada.id === id);
  if (!una) return null;
  Object.assign(una, cambios);
  guardarLista(trabajo, lista);
  return una;
}
