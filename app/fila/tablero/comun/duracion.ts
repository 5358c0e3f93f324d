// Cuántas semanas dura una auditoría, de su calendario.
import { deIso } from '../../../cimientos/texto/comun/fecha.ts';
import { diaDe, fechaLarga } from './palabras.ts';

/**
 * Milliseconds in a week, the unit that the subtraction of two getTime() values in duracionDe is
 * divided by.
 */
const SEMANA = 7 * 24 * 3_600_000;
/** Lo que dura una cuyo calendario todavía no tiene las fechas. */
export const SEMANAS_TIPICAS = 28;

export interface AuditDuration {
  desde: string;
  hasta: string;
  /** En qué visita empieza. */
  desdeQue: 'preliminar' | 'final';
  /** No tiene otra. */
  esLaUnica: boolean;
  semanas: number;
}

/** De la primera visita a la fecha del informe; null si faltan. */
export function duracionDe(
  calendario: readonly { clave?: unknown; fecha?: unknown }[],
): AuditDuration | null {
  // Takes the first entry with that key. A missing entry or a value that doesn't start with a date
  // both end as null, and any time of day is cut off: '2027-03-31T12:00' counts as '2027-03-31'.
  const fechaDe = (clave: string) => diaDe(calendario.find(uno => uno.clave === clave)?.fecha);
  const preliminar = fechaDe('visita_preliminar');
  const desde = preliminar ?? fechaDe('visita_final');
  const hasta = fechaDe('informe');
  if (!desde || !hasta) return null;
  // Kept as a fraction, because the paper counts multiply by it: 2026-10-19 to 2027-03-31 is 163
  // days, so 23.29 weeks. The assertions hold because diaDe returns only strings that deIso
  // accepts.
  const semanas = (deIso(hasta)!.getTime() - deIso(desde)!.getTime()) / SEMANA;
  if (semanas <= 0) return null;
  // Asks whether the entry exists, not whether it has a date. A preliminary visit still without
  // one gives desdeQue 'final' and esLaUnica false, so the text says "visita final".
  const esLaUnica = !calendario.some(({ clave }) => clave === 'visita_preliminar');
  return { desde, hasta, desdeQue: preliminar ? 'preliminar' : 'final', esLaUnica, semanas };
}

export function duracionTexto(duracion: AuditDuration | null): string {
  if (!duracion)
    return `En esta auditoría, lo de la semana × ${SEMANAS_TIPICAS} semanas, una duración típica, porque su calendario todavía no tiene las fechas: de mediados de octubre del año auditado (la visita preliminar, con el corte en septiembre) al 30 de abril del siguiente, cuando vence la asamblea ordinaria que aprueba los estados financieros (dentro de los cuatro meses que siguen al cierre: LGSM, arts. 172 y 181). Las NIA no fijan cuánto dura una auditoría: los plazos los pone la ley, y el dictamen fiscal vence el 15 de mayo (CFF, art. 32-A, párrafo quinto).`;
  const { desde, hasta, desdeQue, esLaUnica, semanas } = duracion;
  const visita = esLaUnica ? 'visita' : `visita ${desdeQue}`;
  // Rounded for display only.
  const enteras = Math.round(semanas);
  return `En esta auditoría, lo de la semana × ${enteras} ${enteras === 1 ? 'semana' : 'semanas'}: de su ${visita} (${fechaLarga(desde)}) a la fecha del informe (${fechaLarga(hasta)}), según su calendario.`;
}
