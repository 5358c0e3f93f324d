// Cuánto lleva la cuenta de su límite, leído de lo que dice Claude Code: el evento que manda mientras
// trabaja o el texto con que contesta si se le pregunta.

import type { SessionEvent } from '../../../asistente/sesiones/comun/eventos.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { UsageWindow } from './registros.ts';
import { fechaRenueva, textoRenueva } from './renovacion.ts';

export interface Lectura {
  semana: UsageWindow;
  /** null: el plan no tiene ventana de cinco horas. */
  cinco: UsageWindow | null;
}

function renglon(titulo: string) {
  const forma = new RegExp(
    String.raw`${titulo}:\s*(\d+(?:\.\d+)?)\s*%\s*used(?:\s*·\s*resets\b(.*))?`,
    'i',
  );
  return (texto: string) => {
    const [, pct, renueva] = forma.exec(texto) ?? [];
    return pct ? { pct: Number(pct), renueva: renueva?.trim() || null } : null;
  };
}

/** El renglón de la semana, con la zona horaria que traiga. */
export const leerUso = renglon(String.raw`Current week \(all models\)`);
const leerCinco = renglon('Current session');

export function leerUsoCompleto(texto: string, ahora: number): Lectura | null {
  const ventana = (leido: ReturnType<typeof leerUso>): UsageWindow | null => {
    if (!leido) return null;
    const renueva = leido.renueva?.replace(/\s*\([^()]*\)$/, '') || null;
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

/** Las dos ventanas, o null si no dice la de la semana. */
export function limitesDelEvento(ev: SessionEvent, ahora: number): Lectura | null {
  if (ev.type === 'uso_texto') return leerUsoCompleto(String(ev.texto), ahora);
  const info = ev.rate_limit_info;
  const ventanas = esRegistro(info) ? info.unifiedWindows : null;
  if (!esRegistro(ventanas)) return null;
  const semana = ventanaDelEvento(ventanas.seven_day);
  return semana && { semana, cinco: ventanaDelEvento(ventanas.five_hour) };
}
