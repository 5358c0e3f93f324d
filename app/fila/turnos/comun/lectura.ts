// Cuánto lleva la cuenta de su límite, leído de lo que dice Claude Code: el evento que manda mientras
// trabaja o el texto con que contesta si se le pregunta.

import type { SessionEvent } from '../../../asistente/sesiones/comun/eventos.ts';
import { leerCinco, leerUso } from '../../../asistente/sesiones/comun/uso.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { UsageWindow } from './registros.ts';
import { conSuDia, fechaRenueva, textoRenueva } from './renovacion.ts';

export interface Lectura {
  semana: UsageWindow;
  /** null: el plan no tiene ventana de cinco horas. */
  cinco: UsageWindow | null;
}

export function leerUsoCompleto(texto: string, ahora: number): Lectura | null {
  const ventana = (leido: ReturnType<typeof leerUso>): UsageWindow | null => {
    if (!leido) return null;
    const dicho = leido.renueva?.replace(/\s*\([^()]*\)$/, '');
    const renueva = dicho ? conSuDia(dicho, ahora) : null;
    return { pct: leido.pct, renueva, hasta: fechaRenueva(renueva, ahora) };
  };
  const semana = ventana(leerUso(texto));
  return semana && { semana, cinco: ventana(leerCinco(texto)) };
}

function ventanaDelEvento(dato: unknown): UsageWindow | null {
  if (!esRegistro(dato) || typeof dato.utilization !== 'number') return null;
  const hasta = typeof dato.resetsAt === 'number' ? dato.resetsAt * 1000 : null;
  return {
    pct: Math.round(dato.utilization * 1000) / 10,
    renueva: hasta === null ? null : textoRenueva(new Date(hasta)),
    hasta,
  };
}

/** Lo que dice de una ventana: entre las dos o, en algunas cuentas, sólo la que nombra. */
function deUna(info: Record<string, unknown>, cual: 'seven_day' | 'five_hour') {
  const juntas = esRegistro(info.unifiedWindows) ? info.unifiedWindows[cual] : null;
  const esEsta = info.rateLimitType === cual;
  const dicha = ventanaDelEvento(juntas) ?? (esEsta ? ventanaDelEvento(info) : null);
  if (!esEsta || info.status !== 'rejected') return dicha;
  // Ya no deja pasar: está llena, diga o no cuánto lleva.
  return { renueva: null, hasta: null, ...ventanaDelEvento({ ...info, utilization: 1 }), pct: 100 };
}

/**
 * Quien trabaja tiene abierta una ventana de cinco horas. Si ya acabó la que se sabía y las dice juntas sin
 * otra, el plan dejó de traerla.
 */
function yaNoLaTrae(
  { unifiedWindows }: Record<string, unknown>,
  antes: UsageWindow | null,
  ahora: number,
) {
  const hasta = antes?.hasta ?? null;
  const juntas = esRegistro(unifiedWindows) && ventanaDelEvento(unifiedWindows.seven_day) !== null;
  return juntas && hasta !== null && hasta <= ahora;
}

/** Todavía no se sabe si el plan trae ventana de cinco horas: es como si la última ya hubiera acabado. */
const sinSaber = (ahora: number): UsageWindow => ({ pct: 0, renueva: null, hasta: ahora });

/**
 * Las dos ventanas, o null si no se sabe de la semana. Puede decir una sola: de la otra vale lo de
 * `antes`.
 */
export function limitesDelEvento(
  ev: SessionEvent,
  ahora: number,
  antes: Lectura | null = null,
): Lectura | null {
  const suCinco = antes ? antes.cinco : sinSaber(ahora);
  if (ev.type === 'uso_texto') {
    const leido = leerUsoCompleto(String(ev.texto), ahora);
    // Sin una sesión de cinco horas abierta tampoco la nombra: no es que el plan no la tenga.
    return leido && { ...leido, cinco: leido.cinco ?? suCinco };
  }
  const info = ev.rate_limit_info;
  if (!esRegistro(info)) return null;
  const [semana, cinco] = [deUna(info, 'seven_day'), deUna(info, 'five_hour')];
  const laSemana = semana ?? antes?.semana;
  if (!laSemana || !(semana || cinco)) return null;
  const deAntes = yaNoLaTrae(info, suCinco, ahora) ? null : suCinco;
  return { semana: laSemana, cinco: cinco ?? deAntes };
}
