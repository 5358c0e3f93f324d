// Lo que llevó cada papel contra lo que se había presupuestado: las horas del asistente y lo que se llevó
// de la semana de Claude de la persona.
import { semanasTexto } from '../../../cimientos/nube/comun/palabras.ts';
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { horasDe, porcentaje } from './palabras.ts';

/** Como lo contesta el programa del tablero. */
export interface CostRecord {
  /**
   * A missing list is treated like an empty one, and then there is no view at all.
   */
  papeles?: readonly PaperCost[];
  /** Cuántos papeles llevaron de más. */
  arriba?: number;
  total?: { horas?: number; pct?: number; presupuesto?: { horas?: number } };
}

interface PaperCost {
  rubro: string | number;
  papel: string;
  /**
   * Without `medidas`, or with zero, the percentage is shown with the detail “estimado”.
   */
  real: { horas?: number; pct?: number; medidas?: number };
  presupuesto: {
    horas?: number;
    de?: string;
    ejercicio?: string | number;
    auditorias?: number;
  };
  arriba?: boolean;
}

/**
 * Texts ready to paint. `papel` fills the first column and `celdas` the rest in order: four
 * columns go with three cells, or three with two when paying by use.
 */
export interface PaperCostView {
  resumen: Pill[];
  columnas: readonly string[];
  filas: {
    papel: string;
    rubro: string;
    arriba: boolean;
    celdas: { texto: string; detalle?: string }[];
  }[];
  como: readonly string[];
  total: string;
}

/**
 * The weekly one must stay last, because `vistaCosto` removes it by cutting off the end.
 */
const COLUMNAS = ['Papel', 'Del asistente', 'Presupuesto', 'De tu semana de Claude'];
const COMO = [
  'Lo presupuestado de cada papel es lo que llevó el año anterior; si no lo hubo, lo del mismo papel en tus otras auditorías, y si tampoco, lo de un papel a fondo con su asistente revisor. Así, lo de este año es el presupuesto del siguiente. Se marca el papel que llevó más de una cuarta parte de más.',
  'El asistente revisor tarda y gasta casi lo mismo que el papel: se suma a los papeles que calificó, y siempre es estimado, porque corre después.',
  'La revisión de tu equipo no va por papel: diría cuánto tardó quien lo revisó. Va en el total de la auditoría, en Configuración › Tu cuenta › “Lo que llevó cada auditoría”, que ven el socio y el titular.',
];
const DE_TU_SEMANA =
  'Lo que gastó cada corrida sale de tu medidor cuando corrió sola; si no, de lo que suele gastar.';

/**
 * A budget with no known origin, such as an empty object, reads “estimado”. Without a count,
 * `auditorias` is taken as one and the text goes in singular.
 */
function deDonde({ de, ejercicio, auditorias = 1 }: PaperCost['presupuesto']): string {
  if (de === 'anterior') return `lo de ${ejercicio}`;
  if (de === 'despacho')
    return auditorias > 1 ? `lo de tus ${auditorias} otras auditorías` : 'lo de tu otra auditoría';
  return de === 'referencia' ? 'lo de un papel a fondo' : 'estimado';
}

/** Lo de toda la auditoría suele pasar de una semana. */
function deTuLimite(pct = 0): string {
  // Turns percent into weeks with one decimal: 234 gives 23 and then 2.3 weeks. Since the
  // comparison uses the rounded value, 104 gives 1 and is still told as a percentage, while 105
  // gives 1.1 and passes to weeks.
  const semanas = Math.round(pct / 10) / 10;
  if (semanas > 1) return `unas ${semanasTexto(semanas)} de tu límite de Claude`;
  return `${pct === 0 ? 'unos 0 %' : porcentaje(pct)} de tu semana de Claude`;
}

const horas = (cuantas: number | undefined) => horasDe(cuantas ?? 0);

/** Null si no hay papeles que comparar. `porUso`: la cuenta de Claude no tiene una semana que se gaste. */
export function vistaCosto(
  costo: CostRecord | null | undefined,
  porUso = false,
): PaperCostView | null {
  // The record itself can be null, and missing fields become an empty list, zero or an empty
  // object, so the totals below can be read without checks.
  const { papeles = [], arriba = 0, total = {} } = costo ?? {};
  if (papeles.length === 0) return null;
  // Kept apart because the closing sentence looks at its ending: minutes call for “presupuestados”
  // and hours for “presupuestadas”.
  const esperadas = horas(total.presupuesto?.horas);
  // `porUso` has to remove the weekly pill, column, cell and explanation together; leaving one out
  // would misalign the table or talk about a week that doesn't apply.
  return {
    resumen: [
      { texto: `${horas(total.horas)} del asistente` },
      ...(porUso ? [] : [{ texto: deTuLimite(total.pct) }]),
      ...(arriba > 0
        ? [
            {
              texto: `${arriba === 1 ? '1 papel' : `${arriba} papeles`} arriba de lo presupuestado`,
              tono: 'warn',
            },
          ]
        : []),
    ],
    columnas: porUso ? COLUMNAS.slice(0, -1) : COLUMNAS,
    filas: papeles.map(({ rubro, papel, real = {}, presupuesto = {}, arriba }) => ({
      papel,
      rubro: String(rubro),
      arriba: arriba === true,
      celdas: [
        { texto: horas(real.horas) },
        { texto: horas(presupuesto.horas), detalle: deDonde(presupuesto) },
        ...(porUso
          ? []
          : [
              {
                texto: porcentaje(real.pct ?? 0),
                ...(!real.medidas && { detalle: 'estimado' }),
              },
            ]),
      ],
    })),
    como: porUso ? COMO : [...COMO, DE_TU_SEMANA],
    total: `En total: ${horas(total.horas)} del asistente, contra ${esperadas} ${esperadas.endsWith('min') ? 'presupuestados' : 'presupuestadas'}.`,
  };
}
