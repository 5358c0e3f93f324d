// Lo que un papel se lleva del límite de Claude: lo medido en las corridas de la persona o, si no hay, lo
// de una cuenta grande llevado a su plan.
import type { PlanSize } from '../../turnos/comun/plan/planes.ts';
import { RESERVA } from '../../turnos/comun/registros.ts';
import { SEMANAS_TIPICAS } from './duracion.ts';
import { cuantos } from './palabras.ts';

/** Los dos modos de trabajar un papel: a fondo y normal. */
export type Esfuerzo = 'max' | 'medium';
export type Ventana = 'cinco' | 'semanal';

interface Medida {
  pct: number;
  corridas: number;
}
/** Lo que midieron las corridas de esta compu que corrieron solas. */
export type Consumo = Partial<Record<Esfuerzo, Partial<Record<Ventana, Medida>> | null>>;

/** El plan de la persona; sin tamaño, sólo se sabe que no tiene límite de 5 horas o que paga lo que usa. */
export type PlanDelTablero = Partial<PlanSize> & { sinCinco?: boolean; porUso?: boolean };

/** En puntos de cada límite, medidos en la cuenta de referencia. */
const REFERENCIA: Record<Esfuerzo, Record<Ventana, number>> = {
  max: { cinco: 3, semanal: 1 },
  medium: { cinco: 2, semanal: 0.5 },
};
/** Cuántas veces lo de Pro trae esa cuenta. */
const DE_REFERENCIA: Record<Ventana, number> = { cinco: 20, semanal: 10 };

/** Lo que gasta cada asistente, contra un papel a fondo. */
export const REVISOR = 1;
export const REDACTOR = 1.75;
/** De cada cinco papeles, uno pasa con el revisor. */
const POR_SORTEO = 1 / 5;
export const SEMANAS_DEL_MES = 4.3;

export const sinCinco = (plan: PlanDelTablero | null): boolean =>
  plan?.sinCinco === true || plan?.sesion === null;

/** Por cuánto se multiplica lo de la referencia en ese plan. */
export function factores(plan: Pick<PlanDelTablero, 'veces' | 'sesion'> | null) {
  const { veces = 0, sesion = veces } = plan ?? {};
  const factor = (ventana: Ventana, de: number | null) =>
    de && de > 0 ? DE_REFERENCIA[ventana] / de : 1;
  return { semanal: factor('semanal', veces), cinco: factor('cinco', sesion) };
}

export type Gasto = (esfuerzo: Esfuerzo, ventana: Ventana) => number;

/** Cuál esfuerzo está medido, completo. */
export function medidos(consumo: Consumo | null, plan: PlanDelTablero | null): Esfuerzo[] {
  return (['max', 'medium'] as const).filter(cual => {
    const suyo = consumo?.[cual];
    return Boolean(suyo?.semanal && (sinCinco(plan) || suyo.cinco));
  });
}

export function gastoDe(consumo: Consumo | null, plan: PlanDelTablero | null): Gasto {
  const conMedida = medidos(consumo, plan);
  const factor = factores(plan);
  return (esfuerzo, ventana) =>
    (conMedida.includes(esfuerzo) ? consumo?.[esfuerzo]?.[ventana]?.pct : undefined) ??
    REFERENCIA[esfuerzo][ventana] * factor[ventana];
}

/** Los papeles que caben en una ventana, sin tocar la reserva de la persona. */
export const caben = (gasta: number): number => (100 - RESERVA) / gasta;

/** Las cuatro maneras de trabajar, con lo que cabe de cada una en la cuenta de referencia. */
export const MODOS = [
  {
    nombre: 'Normal, con el asistente revisor uno de cada cinco',
    cinco: 30,
    semanal: 120,
    gasta: (gasto: Gasto, ventana: Ventana) =>
      gasto('medium', ventana) + gasto('max', ventana) * REVISOR * POR_SORTEO,
  },
  {
    nombre: 'A fondo, con el asistente revisor uno de cada cinco',
    cinco: 25,
    semanal: 80,
    gasta: (gasto: Gasto, ventana: Ventana) => gasto('max', ventana) * (1 + REVISOR * POR_SORTEO),
  },
  {
    nombre: 'A fondo, siempre con el asistente revisor',
    cinco: 15,
    semanal: 50,
    gasta: (gasto: Gasto, ventana: Ventana) => gasto('max', ventana) * (1 + REVISOR),
  },
  {
    nombre: 'Con instructivo nuevo',
    cinco: 7,
    semanal: 20,
    gasta: (gasto: Gasto, ventana: Ventana) => gasto('max', ventana) * (REDACTOR + 1 + REVISOR),
  },
] as const;

/** Los renglones de «Cuántos papeles caben»; sin `gasto`, los de la cuenta de referencia. */
export function cuantosCaben(
  gasto: Gasto | null,
  semanas = SEMANAS_TIPICAS,
  conCinco = true,
): string[][] {
  return MODOS.map(modo => {
    const en = (ventana: Ventana) => (gasto ? caben(modo.gasta(gasto, ventana)) : modo[ventana]);
    const porSemana = en('semanal');
    const deCinco = gasto ? cuantos(en('cinco')) : `unos ${modo.cinco}`;
    return [
      modo.nombre,
      ...(conCinco ? [deCinco] : []),
      gasto ? cuantos(porSemana) : `unos ${modo.semanal}`,
      cuantos(porSemana * SEMANAS_DEL_MES),
      cuantos(porSemana * semanas),
    ];
  });
}
