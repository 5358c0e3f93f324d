// Lo último que se supo de las auditorías del despacho: al volver a ellas se ve en el acto.
import type { CopiesTable, CopiesTableRow } from '../comun/registros.ts';

export const tabla = {
  /** La última que llegó bien; null si lo último fue una falla. */
  ultima: null as CopiesTable | null,
  /** Los renglones de la que se pintó. */
  filas: [] as readonly CopiesTableRow[],
  archivadasAbiertas: false,
  /** Algo que se le dijo a la persona arriba de la lista: sigue ahí hasta que vuelva a entrar. */
  aviso: '',
};

/** Con qué se abre la copia de una auditoría. */
export interface DeDonde
  extends Pick<CopiesTableRow, 'empresa' | 'ejercicio'>,
    Partial<Pick<CopiesTableRow, 'clave' | 'trabajo' | 'porqueClave' | 'titulo'>> {
  compus: readonly { compu: string }[];
}
