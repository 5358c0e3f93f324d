import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { clavesDeLasFechas, crearFechas, elCalendario, type ParaLasFechas } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  panel: ElPanel;
  honorarios: Pick<ParaLasFechas, 'loQueSeCobra'>;
  independencia: Pick<ParaLasFechas, 'independenciaAlDia'>;
}

export function fechas({ base, panel, honorarios, independencia }: Necesita) {
  const calendario = elCalendario({
    ...base,
    alAcabar: panel.otraVueltaPronto,
    alta: panel.fuentes.alta,
    avance: panel.fuentes.avance,
  });
  return {
    calendario,
    da: {
      respuestas: crearFechas({ ...base, ...panel, ...honorarios, ...independencia }),
      ejemplo,
      claves: clavesDeLasFechas(calendario),
    } satisfies Da,
  };
}
