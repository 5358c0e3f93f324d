/*
 * Connects the computer check to the rest of the program. It takes from the house what crearCompu
 * needs and returns two of its checks beside `da`, which carries the answers, the example and the
 * timing. The antivirus pause check is both returned and scheduled: 25 seconds after opening, then
 * every 12 hours.
 */
import { estado } from '../../../asistente/sesiones/principal/programa/claude.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { HORA, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { Fila } from '../../../fila/turnos/principal/crear.ts';
import type { ClaudeProbado } from '../comun/piezas.ts';
import { crearCompu } from './crear.ts';
import { ejemplo } from './ejemplo.ts';
import type { DeOtros } from './medir.ts';
import type { ComoSalir } from './mover.ts';

interface Necesita {
  base: Base;
  salida: ComoSalir;
  claude: { probarClaude(version: string): ClaudeProbado };
  fila: Pick<Fila, 'avisos'>;
  linuxPorPreparar: Pick<DeOtros, 'preparandoLinux'>;
  paquetes: Pick<DeOtros, 'faltaPaquetes'>;
}

export function compu(casa: Necesita) {
  const { base, salida, fila, linuxPorPreparar, paquetes } = casa;
  const { respuestas, revisarEstaCompu, revisarPausaAntivirus } = crearCompu({
    ...base,
    salida,
    avisos: fila.avisos,
    // The environment is asked for at each call, so a change made after start-up is seen the next
    // time Claude's state is read.
    estadoDeClaude: () => estado(base, base.entorno()),
    probarClaude: version => casa.claude.probarClaude(version),
    deOtros: { ...linuxPorPreparar, ...paquetes },
  });
  return {
    /** Con lo que contestó Windows, si se le preguntó. */
    revisarEstaCompu,
    revisarPausaAntivirus,
    da: {
      respuestas,
      ejemplo,
      ritmo: {
        alAbrir: [[25 * SEGUNDO, revisarPausaAntivirus]],
        // Con Varemo abierto días, lo que se vio al abrir ya no dice si estaba prendido antes de pausarlo.
        cada: [[12 * HORA, revisarPausaAntivirus]],
      },
    } satisfies Da,
  };
}
