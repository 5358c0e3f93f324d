// Las auditorías que ya existen, para reconocer a tiempo una que se va a dar de alta dos veces.

import type {
  AltaCheck,
  AltaForm,
  FirmAuditRow,
  Parecida,
} from '../../../cimientos/nucleo/comun/alta.ts';
import { mismaRuta, parecidas } from '../../../cimientos/nucleo/comun/nombres.ts';
import type { AuditListEntry } from '../../../cimientos/nucleo/comun/registros.ts';

const CUANTAS = 3;

/** Las de esta compu, una por ejercicio; la de prueba no cuenta. */
export const deLaCompu = (auditorias: readonly AuditListEntry[]): FirmAuditRow[] =>
  auditorias
    .filter(({ existe, prueba }) => existe && !prueba)
    .flatMap(({ empresa, identidad, trabajo, ejercicios }) =>
      ejercicios.map(ejercicio => ({
        nombre: empresa,
        identidad: identidad || empresa,
        ejercicio,
        mia: true,
        trabajo,
        personas: [],
      })),
    );

/** Las que se llaman casi como la que se escribe, sin la que sólo agrega otro año a su propia carpeta. */
export function parecidasDe(
  { empresa, ejercicio }: AltaForm,
  { datos }: Pick<AltaCheck, 'datos'>,
  delDespacho: readonly FirmAuditRow[],
  propias: readonly FirmAuditRow[],
): Parecida[] {
  const ajenas = delDespacho.filter(una => !una.mia);
  return parecidas(empresa, ejercicio, ajenas, propias)
    .map(una => ({ ...una, misma: mismaRuta(una.trabajo, datos.trabajo) }))
    .filter(una => una.ejercicio === ejercicio || !una.misma)
    .slice(0, CUANTAS);
}
