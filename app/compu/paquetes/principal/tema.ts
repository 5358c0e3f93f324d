import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearPaquetes } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  linuxPorPreparar: { preparandoLinux(): boolean };
}

export function paquetes({ base, linuxPorPreparar: { preparandoLinux } }: Necesita) {
  const { respuestas, faltaPaquetes, revisarPaquetes } = crearPaquetes({
    ...base,
    preparandoLinux,
  });
  return {
    faltaPaquetes,
    da: {
      respuestas,
      ejemplo,
      ritmo: { alAbrir: [[4 * SEGUNDO, revisarPaquetes]] },
    } satisfies Da,
  };
}
