import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Limites } from '../../../fila/turnos/principal/limites.ts';
import { clavesDeLasRespuestas, crearRespuestas, medirRespuestas } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  fila: { limites: Limites };
  panel: ElPanel;
  sesiones: Pick<SesionesDeLaApp, 'trabaja'>;
}

export function respuestas({ base, fila, panel, sesiones }: Necesita) {
  const medida = medirRespuestas({ ...fila.limites, trabaja: sesiones.trabaja });
  return {
    da: {
      respuestas: crearRespuestas({ ...base, ...panel, medida }),
      ejemplo,
      claves: clavesDeLasRespuestas({
        ...base,
        avance: panel.fuentes.avance,
        alAcabar: panel.otraVueltaPronto,
      }),
      pasosDeLaFila: [medida.revisar],
    } satisfies Da,
  };
}
