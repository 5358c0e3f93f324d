// Cómo se nombra a los agentes que trabajan aparte, a la persona y al asistente.

import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';

/** La forma del verbo para uno o para varios. */
export const verbo = (cuantos: number, uno: string, varios: string): string =>
  cuantos === 1 ? uno : varios;

const entre = (nombres: readonly string[]): string => enumerar(nombres.map(n => `“${n}”`));

/** Los nombres en palabras; si a alguno le falta, sólo cuántos son. */
export function nombresAparte(nombres: readonly string[]): string {
  if (nombres.every(Boolean)) return entre(nombres);
  return nombres.length === 1 ? 'el otro asistente' : `${nombres.length} asistentes`;
}

/** Claude Code no le dice al asistente que un agente suyo se detuvo. */
export function avisoAlAsistente(nombres: readonly string[]): string {
  const n = nombres.length;
  const quienes = entre(nombres.map(nombre => nombre || 'un agente del asistente'));
  const aQuien = verbo(n, 'al agente que corría', 'a los agentes que corrían');
  const acabo = verbo(n, 'no terminó y su resultado', 'no terminaron y su resultado');
  return `[Aviso de Varemo, no lo escribió la persona] Claude Code detuvo ${aQuien} en segundo plano (${quienes}): ${acabo} no te va a llegar. Díselo a la persona en una o dos frases y pregúntale si lo vuelves a lanzar; no lo relances sin su respuesta.`;
}
