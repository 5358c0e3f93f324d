// Dónde está, en el legajo de la carpeta del equipo, la copia de cada papel. Lo anota el plugin.
import { join } from 'node:path';
import { nombreDelLegajo } from '../../../cimientos/nucleo/comun/altas.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';

/** Por el papel, como lo nombra el índice del legajo. */
export type CopiasDelLegajo = ReadonlyMap<string, readonly string[]>;

export const comoSeLlama = ({ nombre, rubro }: Papel): string => `${nombre} (${rubro})`;

export function copiasDelLegajo(
  indice: unknown,
  alta: Alta | null,
  ejercicio: string | null,
): CopiasDelLegajo {
  const copias = new Map<string, string[]>();
  const equipo = ejercicio && alta?.ejercicios?.[ejercicio]?.carpetas?.equipo;
  const delAnio = ejercicio && esRegistro(indice) ? indice[ejercicio] : null;
  if (!equipo || !esRegistro(delAnio)) return copias;
  for (const [relativa, una] of Object.entries(delAnio)) {
    if (!esRegistro(una) || una.tipo !== 'papel' || typeof una.de !== 'string') continue;
    const ruta = join(equipo, nombreDelLegajo(alta, ejercicio), relativa);
    copias.set(una.de, [...(copias.get(una.de) ?? []), ruta]);
  }
  return copias;
}
