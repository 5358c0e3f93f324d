// Las auditorías del despacho en una sola lista: las que anunciaron sus compus y las de ésta.
import { plano } from '../../../cimientos/nube/comun/nombres.ts';
import type { FirmAuditRow } from '../../../cimientos/nucleo/comun/alta.ts';
import { sinAcentos } from '../../../cimientos/texto/comun/orden.ts';

const esDe = ({ identidad, nombre }: FirmAuditRow) => plano(identidad || nombre);

/** Una fila por empresa y ejercicio. De las dos que hablen de la misma manda la de esta compu. */
export function filasDelDespacho(
  anunciadas: readonly FirmAuditRow[],
  deLaCompu: readonly FirmAuditRow[],
  anio = new Date().getFullYear(),
): FirmAuditRow[] {
  const filas: FirmAuditRow[] = anunciadas.map(una => ({ ...una, mia: false, trabajo: null }));
  for (const suya of deLaCompu) {
    const igual = filas.find(
      otra => !otra.mia && otra.ejercicio === suya.ejercicio && esDe(otra) === esDe(suya),
    );
    if (igual) Object.assign(igual, { mia: true, trabajo: suya.trabajo, nombre: suya.nombre });
    else filas.push({ ...suya });
  }

  // El año que sigue se ofrece en el más nuevo de cada empresa, si ya empezó.
  const ultimas = new Map<string, FirmAuditRow>();
  for (const fila of filas) {
    const otra = ultimas.get(esDe(fila));
    if (!otra || fila.ejercicio > otra.ejercicio) ultimas.set(esDe(fila), fila);
  }
  for (const fila of ultimas.values()) {
    const sigue = Number(fila.ejercicio) + 1;
    if (sigue <= anio) fila.seguir = String(sigue);
  }
  return filas.sort(
    (a, b) =>
      sinAcentos(a.nombre).localeCompare(sinAcentos(b.nombre), 'es') ||
      b.ejercicio.localeCompare(a.ejercicio),
  );
}
