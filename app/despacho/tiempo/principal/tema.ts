/*
 * Connects the time reports to the app's clock, the cloud connection and the page's requests. The
 * open audit is sent every six hours, and whatever is still pending is retried every ten minutes
 * and when the connection returns. In photo mode nothing is sent. When an audit closes with a new
 * folder, its pending entries move there, so retries still find it.
 */
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { HORA, MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearTiempoAhorrado } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Pick<Nube, 'configNube' | 'alVolverLaConexion'>;
}

/** Después de lo que la persona espera ver. */
const AL_VOLVER = 5 * SEGUNDO;

export function tiempo({ base, nube }: Necesita) {
  const { mandarTiempo, mandarLoQueFalta, mudar, respuestas } = crearTiempoAhorrado({
    ...base,
    puerta,
    configNube: nube.configNube,
  });
  /** Le cuenta a la nube lo que lleva esa auditoría. */
  const mandar = async (trabajo: string | null) =>
    !base.foto && trabajo !== null && mandarTiempo(trabajo);
  // Registered once, here, so `tiempo` should be called a single time per `nube`.
  if (!base.foto) nube.alVolverLaConexion(mandarLoQueFalta, AL_VOLVER);
  return {
    mandarTiempo: mandar,
    da: {
      respuestas,
      ejemplo,
      ritmo: {
        cada: [
          [6 * HORA, () => mandar(base.abierta())],
          [10 * MINUTO, () => !base.foto && mandarLoQueFalta()],
        ],
      },
      sigueAuditorias: { cerrada: (trabajo, _, hoy) => hoy && mudar(trabajo, hoy) },
    } satisfies Da,
  };
}
