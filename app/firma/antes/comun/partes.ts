// Las partes de la firma en el panel: cada clave, con quien la pone en palabras. Todas salen de lo que contesta el
// calendario, aquí y en la copia de una auditoría. Un tema nuevo suma su renglón.
import { verLegajo } from '../../../agenda/fechas/comun/legajo.ts';
import { verAuditable } from '../../auditable/comun/ver.ts';
import { calidadParaVer } from '../../calidad/comun/ver.ts';
import { cierreParaVer } from '../../cierre/comun/ver.ts';
import { verCobertura } from '../../cobertura/comun/ver.ts';
import { paraVer as contextoParaVer } from '../../contexto/comun/ver.ts';
import { verCuadre } from '../../cuadre/comun/ver.ts';
import { verEvidencia } from '../../evidencia/comun/ver.ts';
import { paraVer as excelenciaParaVer } from '../../excelencia/comun/ver.ts';
import { expertoParaVer } from '../../experto/comun/ver.ts';
import { verGrupo } from '../../grupo/comun/ver.ts';
import { verIncorrecciones } from '../../incorrecciones/comun/ver.ts';
import { litigiosParaVer } from '../../litigios/comun/ver.ts';
import { verMarcha } from '../../marcha/comun/ver.ts';
import { verCarta } from '../../observaciones/comun/ver.ts';
import { yaSeFecho } from '../../piezas/comun/firma.ts';
import type { Lectura } from '../../piezas/comun/lectura.ts';
import { verRevelaciones } from '../../revelaciones/comun/ver.ts';
import { verAntes } from './ver.ts';

type Calendario = Readonly<Record<string, unknown>>;

const PARTES = {
  antes: verAntes,
  marcha: verMarcha,
  auditable: verAuditable,
  calidad: ({ calidad }) => calidadParaVer(calidad),
  carta: verCarta,
  cierre: ({ cierre }) => cierreParaVer(cierre),
  cobertura: verCobertura,
  contexto: ({ contexto }) => contextoParaVer(contexto),
  cuadre: verCuadre,
  evidencia: verEvidencia,
  excelencia: ({ excelencia }, { cerrado }) => excelenciaParaVer(excelencia, cerrado),
  incorrecciones: verIncorrecciones,
  litigios: ({ litigios }) => litigiosParaVer(litigios),
  experto: ({ experto }) => expertoParaVer(experto),
  grupo: verGrupo,
  revelaciones: verRevelaciones,
} as const satisfies Record<string, (calendario: Calendario, como: Lectura) => unknown>;

type Partes = typeof PARTES;
export type DeLaFirma = { [K in keyof Partes]: ReturnType<Partes[K]> };

function yaSeCerro({ legajo }: Calendario): boolean {
  const { cerrado, cambio } = verLegajo(legajo, null);
  return cerrado !== null && cambio === null;
}

/** Con cada parte, lo que hace `como` con la suya. */
export const porParte = <T>(como: (ver: (de: Calendario, enCopia?: boolean) => unknown) => T) =>
  Object.fromEntries(
    Object.entries(PARTES).map(([clave, ver]) => [
      clave,
      como((de, enCopia = false) =>
        ver(de, { cerrado: yaSeCerro(de), fechado: yaSeFecho(de), enCopia }),
      ),
    ]),
  );

export const verFirma = (calendario: Calendario | null, enCopia = false): DeLaFirma =>
  porParte(ver => (calendario ? ver(calendario, enCopia) : null)) as DeLaFirma;
