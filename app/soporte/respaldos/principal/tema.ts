import { tmpdir } from 'node:os';
import { aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { HORA, MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearRespaldos } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  leyes: { cambiaDeLugar(): Promise<void> };
  /** Contesta false si ya se estaba avisando. */
  reparto: { vueltaEquipo(): Promise<boolean> };
}

const VECES = 5;

export function respaldos(casa: Necesita) {
  const { base } = casa;

  /** Sin esperar al aviso de cada 3 minutos: mientras, las demás compus verían a ésta sin respaldo. */
  async function avisarEquipo(quedan = VECES): Promise<void> {
    if (await casa.reparto.vueltaEquipo().catch(() => true)) return;
    if (quedan > 0) setTimeout(avisarEquipo, 4 * SEGUNDO, quedan - 1);
  }

  const { avisarRespaldo, respuestas, respaldarCompu, vistaRespaldo } = crearRespaldos({
    ...base,
    temporal: tmpdir(),
    avisarEquipo: () => avisarEquipo(),
    alElegir: () => aparte(() => casa.leyes.cambiaDeLugar(), base.anotar),
  });
  const avisar = () => base.foto || avisarRespaldo();
  /** Si no se pudo leer ninguna no corre nada, y eso también se dice. */
  const respaldar = async () => (await respaldarCompu()) ?? avisar();
  return {
    vistaRespaldo,
    da: {
      respuestas,
      ejemplo,
      // La que no se encontraba deja de faltar al quitarla, o al hallarla: ésa entra a la lista en seguida.
      sigueAuditorias: { cerrada: (_, quitada) => quitada && setImmediate(avisar) },
      ritmo: { alAbrir: [[5 * MINUTO, respaldar]], cada: [[HORA, respaldar]] },
    } satisfies Da,
  };
}
