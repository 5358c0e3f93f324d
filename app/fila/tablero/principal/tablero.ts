// Cómo trabaja cada papel, de lo que contesta el programa del tablero: corre al abrir la auditoría y cuando
// un papel cambia de estado o de corrida, o esta compu de plan de Claude.

import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Avance } from '../../../cimientos/panel/comun/avance.ts';
import {
  cambioDe,
  deMemoria,
  desde,
  type Fuente,
  respuestaDe,
} from '../../../cimientos/panel/principal/fuentes.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { PlanDeLaFila } from '../../turnos/principal/plan.ts';
import { type AuditDuration, duracionDe } from '../comun/duracion.ts';
import type { PaperBoard } from '../comun/registros.ts';
import { type PaperBoardView, vistaTablero } from '../comun/vista.ts';

interface Piezas {
  programa: CorrerPrograma;
  /** Las auditorías de verdad de esta compu. */
  trabajos: () => Promise<readonly string[]>;
  plan: PlanDeLaFila['planParaElVisor'];
  /** El que el programa lee de esta compu: con él calcula lo que se llevó cada papel. */
  planDicho: () => string | null;
}

interface DelPanel {
  avance: Fuente<Avance | null>;
  /** Lo que contesta el programa de las fechas: de ahí sale cuánto dura la auditoría. */
  calendario: Fuente<Readonly<Record<string, unknown>> | null>;
  alAcabar: () => void;
}

export const crearTablero =
  ({ programa, trabajos, plan, planDicho }: Piezas) =>
  ({ avance, calendario, alAcabar }: DelPanel): Fuente<PaperBoardView | null> => {
    const enQueVan = desde([avance], dicho =>
      JSON.stringify(
        dicho?.papeles.map(({ rubro, nombre, estado, corrida }) => [
          rubro,
          nombre,
          estado,
          corrida,
        ]),
      ),
    );
    const dicho = respuestaDe<PaperBoard>({
      // También lo que corrió en las demás compus de la auditoría.
      cuando: [enQueVan, cambioDe('riesgos.json'), cambioDe('de_otras'), deMemoria(planDicho)],
      async correr(trabajo) {
        const otras = (await trabajos()).filter(una => una !== trabajo);
        const args = otras.flatMap(una => ['--otras', una]);
        const dicho = await preguntar(programa, ['tablero.py', 'ver', '--json', ...args], trabajo);
        return dicho as unknown as PaperBoard;
      },
      alAcabar,
    });
    // Como texto: el mismo plan, o la misma duración, es el mismo valor.
    const elPlan = desde([async () => JSON.stringify(await plan())], texto => JSON.parse(texto));
    const enTexto = desde([calendario], suyo => {
      const fechas = Array.isArray(suyo?.calendario) ? suyo.calendario.filter(esRegistro) : [];
      return JSON.stringify(duracionDe(fechas));
    });
    const duracion = desde([enTexto], (texto): AuditDuration | null => JSON.parse(texto));
    return desde([dicho, duracion, elPlan], (tablero, suya, suyo) =>
      vistaTablero(tablero, suya, suyo),
    );
  };
