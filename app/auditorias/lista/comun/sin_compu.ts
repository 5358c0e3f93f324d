// Una auditoría que sólo llevaba una compu a la que se le quitó el acceso: qué se dice de ella y cómo vuelve.
import type { FirmAuditRow } from '../../../cimientos/nucleo/comun/alta.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';

type Perdida = Pick<FirmAuditRow, 'carpetas' | 'personas' | 'respaldo'>;

/** Lo que su equipo dejó en su carpeta le llega a quien se une; sin ella, todo está en su respaldo. */
export const seLePuedeUnir = ({ carpetas = [] }: Perdida): boolean => carpetas.length > 0;

/** Para completar «Ya no está en ninguna compu: …». */
export function quienLaTenia({ personas }: Perdida): string {
  return `${personas.length > 1 ? 'la llevaban' : 'la llevaba'} ${enumerar(personas) || 'una a la que se le quitó el acceso'}`;
}

export function comoVuelve(una: Perdida): string {
  const como = seLePuedeUnir(una)
    ? 'Para seguirla, en “Nueva auditoría” pica “Unirme” en su renglón; lo que sólo estaba en esa compu se regresa de su respaldo.'
    : 'Para seguirla en otra, se regresa su respaldo.';
  return `${como} ${una.respaldo ?? ''}`.trim();
}

export const porQueNoEsta = (una: Perdida): string =>
  `Ya no está en ninguna compu: ${quienLaTenia(una)}. ${comoVuelve(una)}`;
