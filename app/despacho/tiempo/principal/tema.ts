import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { HORA } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearTiempoAhorrado } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Pick<Nube, 'configNube'>;
}

export function tiempo({ base, nube }: Necesita) {
  const { mandarTiempo, respuestas } = crearTiempoAhorrado({
    ...base,
    puerta,
    configNube: nube.configNube,
  });
  /** Le cuenta a la nube lo que lleva esa auditoría. */
  const mandar = async (trabajo: string | null) =>
    !base.foto && trabajo !== null && mandarTiempo(trabajo);
  return {
    mandarTiempo: mandar,
    da: {
      respuestas,
      ejemplo,
      ritmo: { cada: [[6 * HORA, () => mandar(base.abierta())]] },
    } satisfies Da,
  };
}
