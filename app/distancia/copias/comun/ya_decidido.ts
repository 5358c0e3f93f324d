// Lo que una copia todavía cuenta por decidir, y la persona ya decidió: va en camino a su compu, que puede estar apagada.
import { EN_CAMINO } from '../../decisiones/comun/clases.ts';
import type { Decision, RemoteDecisionType } from '../../decisiones/comun/registros.ts';
import { numero } from './juntar.ts';
import type { CopyEntry, CopySummary, TeEsperaDeCopia } from './registros.ts';

const DE_TODAS: readonly RemoteDecisionType[] = ['asi_periodo', 'asi_materialidad'];
type Cuenta = Exclude<keyof TeEsperaDeCopia, 'calidad'>;
const LA_BAJAN: Partial<Record<Cuenta, readonly RemoteDecisionType[]>> = {
  para_decidir: ['asi_pendiente', ...DE_TODAS],
  para_decidir_de_todas: DE_TODAS,
  pendientes: ['asi_pendiente'],
  autorizar: ['autorizar', 'no_autorizar'],
  contestar: ['contestar'],
  no_termino: ['volver_a_pedir'],
};
const DE_LA_CALIDAD: readonly RemoteDecisionType[] = ['calidad_decidir', 'calidad_terminar'];

/** `van`: de qué clase es cada cosa que va en camino. Lo que la copia no cuenta sigue sin saberse. */
export function sinLoDecidido(
  resumen: CopySummary,
  van: readonly RemoteDecisionType[],
): CopySummary {
  if (van.length === 0) return resumen;
  const { avance, te_espera } = resumen;
  const faltan = (cuantas: unknown, de: readonly RemoteDecisionType[]) =>
    Math.max(0, numero(cuantas) - van.filter(tipo => de.includes(tipo)).length);
  const bajan = Object.entries(LA_BAJAN).flatMap(([cuenta, de]) => {
    const cuantas = te_espera?.[cuenta as Cuenta];
    return cuantas === undefined ? [] : [[cuenta, faltan(cuantas, de)]];
  });
  const calidad = van.some(tipo => DE_LA_CALIDAD.includes(tipo)) ? undefined : te_espera?.calidad;
  return {
    ...resumen,
    ...(avance && {
      avance: { ...avance, por_aprobar: faltan(avance.por_aprobar, ['aprobar']) },
    }),
    ...(te_espera && { te_espera: { ...te_espera, ...Object.fromEntries(bajan), calidad } }),
  };
}

/** Cada copia sin lo que esta persona decidió después de que su compu la mandó. */
export function conLoDecidido(
  copias: readonly CopyEntry[],
  decisiones: readonly Decision[],
): CopyEntry[] {
  const esperan = decisiones.filter(({ estado }) => EN_CAMINO.includes(estado));
  return copias.map(una => {
    const suyas = esperan.filter(
      ({ compu, decidida, ejercicio, empresa, tipo }) =>
        empresa === una.empresa &&
        String(ejercicio) === una.ejercicio &&
        (compu === una.compu || DE_TODAS.includes(tipo)) &&
        Date.parse(decidida) > Date.parse(una.hora ?? ''),
    );
    if (!una.resumen || suyas.length === 0) return una;
    return {
      ...una,
      resumen: sinLoDecidido(
        una.resumen,
        suyas.map(({ tipo }) => tipo),
      ),
    };
  });
}
