// El calendario de una auditoría: cada fecha, cómo va y a quién le toca.
import type { FilaDeCalendario } from '../../app/agenda/fechas/comun/ver.ts';
import { con, nodo } from '../../app/cimientos/piezas/renderer/nodo.ts';
import type { Copia } from '../copia/leer.ts';
import { fila, vacio } from '../marco/piezas.ts';

export const filaDeFecha = ({ fecha, nota, pastilla, texto, titulo }: FilaDeCalendario) =>
  fila({ titulo, chip: pastilla, dice: [fecha, texto, nota] });

export function pintarFechas({ fechas }: Copia): HTMLElement[] {
  const filas = fechas?.filas ?? [];
  if (filas.length === 0) return [vacio('Todavía no tiene fechas.')];
  return [con(nodo('div', 'tarjeta junta'), ...filas.map(filaDeFecha))];
}
