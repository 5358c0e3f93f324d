// Con qué versiones de Claude Code se probó Varemo, y cómo queda frente a ellas la de esta compu.
import { versionDe } from '../../../../asistente/sesiones/comun/version.ts';
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import { comparar, partes } from '../../../../cimientos/texto/comun/numeros.ts';

export interface Rango {
  minima: string | null;
  probada: string | null;
  malas: readonly string[];
}

export interface Revisada extends Rango {
  version: string | null;
  estado: 'sin_claude' | 'sin_rango' | 'abajo' | 'mala' | 'bien';
}

const comoVersion = (una: unknown): string | null =>
  typeof una === 'string' && partes(una) ? una.trim() : null;

/** De lo que dice la nube de las versiones, o de un rango ya leído; null si no hay ninguno. */
export function rangoDe(dicho: unknown): Rango | null {
  if (!esRegistro(dicho)) return null;
  // La `minima` de la nube es la de Varemo: sólo vale si viene con las de Claude Code.
  const suyo = 'probada' in dicho || 'malas' in dicho ? dicho : dicho.claude_code;
  if (!esRegistro(suyo)) return null;
  const malas = (Array.isArray(suyo.malas) ? suyo.malas : [])
    .map(comoVersion)
    .filter(una => una !== null);
  const minima = comoVersion(suyo.minima);
  const probada = comoVersion(suyo.probada);
  // La probada puede resultar mala después: ya no es a la que hay que volver.
  const sirve = probada && !malas.some(mala => comparar(mala, probada) === 0) ? probada : null;
  return minima || sirve || malas.length > 0 ? { minima, probada: sirve, malas } : null;
}

/** Cómo queda `version`, o lo que contestó `claude --version`. */
export function revisar(version: unknown, rango: Rango | null): Revisada {
  const suya = versionDe(version);
  const con = rango ?? { minima: null, probada: null, malas: [] };
  const estado = (): Revisada['estado'] => {
    if (!suya) return 'sin_claude';
    if (!rango) return 'sin_rango';
    // Aunque también sea mala: ponerla al día arregla las dos cosas.
    if (comparar(suya, con.minima) === -1) return 'abajo';
    return con.malas.some(mala => comparar(mala, suya) === 0) ? 'mala' : 'bien';
  };
  return { ...con, version: suya, estado: estado() };
}

/** Hay una más nueva que falla: si Claude Code se actualizara solo, llegaría a ella. */
export const frenarActualizacion = (version: string | null, rango: Rango | null): boolean =>
  (rango?.malas ?? []).some(mala => comparar(mala, version) === 1);

/** La probada, si no es más vieja que la mínima. */
export const probadaQueSirve = ({ minima, probada }: Rango): string | null =>
  probada && comparar(probada, minima) !== -1 ? probada : null;

/** La pastilla de una compu del equipo; null si no se sabe su versión. */
export function paraElEquipo(
  version: unknown,
  rango: Rango | null,
): { texto: string; tono?: string; ayuda: string } | null {
  const { version: suya, estado, minima, probada } = revisar(version, rango);
  if (!suya) return null;
  const texto = `Claude Code ${suya}`;
  if (estado === 'mala') {
    const cual = probada ? `: la probada es la ${probada}` : '';
    return { texto, tono: 'rojo', ayuda: `Tiene una falla conocida con Varemo${cual}.` };
  }
  if (estado === 'abajo')
    return {
      texto,
      tono: 'warn',
      ayuda: `Se quedó atrás: Varemo necesita la ${minima} o una más nueva; se pone al día sola.`,
    };
  return { texto, ayuda: estado === 'bien' ? 'Una versión que sirve con Varemo.' : '' };
}
