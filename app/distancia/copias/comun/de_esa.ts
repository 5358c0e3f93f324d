// De todas las copias que están en esta compu, las de una auditoría.
import { cualEs, type DeUna, deCualEs } from '../../../agenda/agenda/comun/cual_es.ts';
import { masNueva } from '../../../agenda/agenda/comun/mas_nueva.ts';
import type { CopyEntry } from './registros.ts';

/** La de esa compu o, si ya no la lleva, la de su equipo. */
export type Cual = DeUna & { compu?: string | null };

/** Las que se pueden leer, la más nueva primero. */
export function copiasDe(todas: readonly CopyEntry[], cual: Cual): CopyEntry[] {
  const esa = deCualEs(todas, cual);
  return todas.filter(una => cualEs(una) === esa && !una.error).sort(masNueva);
}

/** Las compus de otros equipos con el mismo cliente y el mismo año. */
export const lasDeOtroEquipo = (todas: readonly CopyEntry[], esta: CopyEntry): string[] =>
  todas.flatMap(({ aparte, compu, ejercicio, empresa }) =>
    empresa === esta.empresa && ejercicio === esta.ejercicio && aparte !== esta.aparte ? compu : [],
  );
