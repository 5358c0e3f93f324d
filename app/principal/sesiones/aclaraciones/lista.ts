// La lista de pláticas de una auditoría. Se cambia de un solo paso: dos peticiones no se pisan.
import { join } from 'node:path';
import { esRegistro } from '../../../comun/nucleo/formas.ts';
import type { ClarificationEntry } from '../../../comun/sesiones/aclaraciones.ts';
import { escribirEnteroYa, leerJsonYa } from '../../nucleo/archivos.ts';
import { idDeSesion } from '../proceso/rastro.ts';

const ruta = (trabajo: string) => join(trabajo, '_control', 'aclaraciones.json');

export function leerLista(trabajo: string): ClarificationEntry[] {
  const lista = leerJsonYa(ruta(trabajo));
  return Array.isArray(lista) ? lista.filter(una => esRegistro(una) && idDeSesion(una.id)) : [];
}

export const guardarLista = (trabajo: string, lista: readonly ClarificationEntry[]): void =>
  escribirEnteroYa(ruta(trabajo), JSON.stringify(lista, null, 1));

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
