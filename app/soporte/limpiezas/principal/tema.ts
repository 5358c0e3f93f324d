/*
 * Connects the cleanups to the rest of the application: the base, the sessions, the panel and the
 * links supply what they need, and two hooks come back. One runs vigilar every ten seconds, which
 * is cheap because it returns early when there is nothing to do. The other carries pending notices
 * along when an audit moves.
 */
import { version } from '../../../../package.json';
import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Ligas } from '../../../fuentes/ligas/principal/panel.ts';
import { crearLimpiezas } from './crear.ts';

interface Necesita {
  base: Base;
  ligas: Pick<Ligas, 'sinArmar'>;
  mientras: { contar(trabajo: string, frases: readonly string[]): void };
  panel: ElPanel;
  sesiones: Pick<SesionesDeLaApp, 'asistentes' | 'trabaja'>;
}

export function limpiezas({ base, ligas, mientras, panel, sesiones }: Necesita) {
  const { vigilar, mudar } = crearLimpiezas({
    ...base,
    version,
    trabaja: sesiones.trabaja,
    // The answer matters: a stored notice is dropped only when this returns true.
    avisarle: (trabajo, texto) => sesiones.asistentes.enviar(trabajo, texto),
    corridas: panel.corridas,
    sinArmar: ligas.sinArmar,
    contar: mientras.contar,
  });
  // The cerrada hook moves notices only when it receives a new folder in hoy; without one they
  // stay under the old key.
  return {
    da: {
      ritmo: { cada: [[10 * SEGUNDO, vigilar]] },
      sigueAuditorias: { cerrada: (trabajo, _, hoy) => hoy && mudar(trabajo, hoy) },
    } satisfies Da,
  };
}
