// «Contra el equipo» en el panel: lo que comparó esta compu, junto con lo que compararon las demás de la auditoría.

import { llavePapel } from '../../../cimientos/panel/comun/avance.ts';
import type { DeOtra } from '../../entre_compus/comun/registros.ts';
import {
  type ComparisonState,
  type ComparisonSummary,
  type Cual,
  cualEs,
  cuantasDiferencias,
  estadoPapel,
  type PillQueEspera,
  pastillas,
  resumen,
  sinComparar,
  texto,
} from './estado.ts';
import { lista, papelesDe } from './leer.ts';
import type { ComparisonEntry } from './registros.ts';

export interface ComparisonRow extends ComparisonState {
  id: string;
  rubro: string;
  papel: string;
  cual: Cual;
  diferencias?: number;
  /** La compu que lo comparó, si fue otra. */
  deOtra?: DeOtra;
  /** Dónde se comparó, cuando fueron varias. */
  donde?: string;
}

export interface ContraEquipo {
  resumen: ComparisonSummary;
  texto: string | null;
  pastillas: PillQueEspera[];
  sinComparar: string;
  papeles: ComparisonRow[];
  /** Todo lo comparó otra compu. */
  deOtra?: DeOtra;
  deVarias?: true;
}

export interface DeLaComparacion {
  /** Los papeles de Varemo contra los que hizo el equipo. */
  contraEquipo: ContraEquipo | null;
}

/** Lo que otra compu publicó de su comparación del ejercicio. */
export interface DeOtraCompu {
  de?: DeOtra;
  datos?: { papeles?: ComparisonEntry[] } | null;
}

interface Comparado {
  entrada: ComparisonEntry;
  deOtra: DeOtra | null;
}

const OTRA: DeOtra = { compu: 'otra', quien: 'otra persona de tu equipo', compuDe: 'otra compu' };

const cuando = ({ comparacion, varemo }: ComparisonEntry): string =>
  comparacion?.hecha || varemo?.fecha || '';

function fila(entrada: ComparisonEntry): ComparisonRow {
  const cual = cualEs(entrada);
  return {
    id: String(entrada.id),
    rubro: String(entrada.rubro ?? ''),
    papel: entrada.papel ?? '',
    cual,
    ...(cual === 'diferencias' && { diferencias: cuantasDiferencias(entrada) }),
    ...estadoPapel(entrada),
  };
}

/** De cada papel, lo último que se comparó en cualquier compu; en empate, lo de ésta. */
function juntar(aqui: readonly ComparisonEntry[], otras: readonly DeOtraCompu[]): Comparado[] {
  const juntos = new Map<string, Comparado>();
  const todas: Comparado[] = [
    ...aqui.map(entrada => ({ entrada, deOtra: null })),
    ...otras.flatMap(({ de, datos }) =>
      lista(datos?.papeles).map(entrada => ({ entrada, deOtra: de ?? OTRA })),
    ),
  ];
  for (const una of todas) {
    if (!una.entrada.papel) continue;
    const llave = llavePapel(una.entrada.rubro, una.entrada.papel);
    const ya = juntos.get(llave);
    if (!ya || cuando(una.entrada) > cuando(ya.entrada)) juntos.set(llave, una);
  }
  return [...juntos.values()];
}

export function juntoParaElVisor(
  registro: unknown,
  ejercicio: string | null,
  otras: readonly DeOtraCompu[],
  { aqui = 'esta compu' } = {},
): ContraEquipo | null {
  const juntos = juntar(papelesDe(registro, ejercicio), otras);
  if (juntos.length === 0) return null;
  const cuenta = resumen(juntos.map(({ entrada }) => entrada));
  const compus = new Set(juntos.flatMap(({ deOtra }) => deOtra?.compu ?? []));
  const deUna = compus.size === 1 && juntos.every(({ deOtra }) => deOtra !== null);
  const deVarias = compus.size > 0 && !deUna;
  // De casi todos no hay el del equipo: los que sí se comparan van antes.
  const sinPareja = ({ entrada }: Comparado) => Number(cualEs(entrada) === 'sin_pareja');
  const enOrden = juntos.toSorted((uno, otro) => sinPareja(uno) - sinPareja(otro));
  return {
    resumen: cuenta,
    texto: texto(cuenta),
    pastillas: pastillas(cuenta),
    sinComparar: sinComparar(cuenta),
    papeles: enOrden.map(({ entrada, deOtra }) => {
      const suya = fila(entrada);
      return {
        ...suya,
        ...(deOtra && { id: `${deOtra.compu}:${suya.id}`, deOtra }),
        ...(deOtra &&
          suya.ahi !== undefined && { ahi: `Si ya lo está, se marca en ${deOtra.compuDe}.` }),
        ...(deVarias && { donde: deOtra?.compuDe ?? aqui }),
      };
    }),
    ...(deUna && { deOtra: juntos[0]!.deOtra! }),
    ...(deVarias && { deVarias }),
  };
}
