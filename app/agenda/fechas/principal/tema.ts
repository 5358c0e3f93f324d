import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { avanceDeComponentes } from './componentes.ts';
import { clavesDeLasFechas, crearFechas, type DelPanel, elCalendario } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  panel: ElPanel;
  honorarios: Pick<DelPanel, 'loQueSeCobra'>;
  independencia: Pick<DelPanel, 'independenciaAlDia'>;
}

export function fechas({ base, panel, honorarios, independencia }: Necesita) {
  const calendario = elCalendario({
    ...base,
    alAcabar: panel.otraVueltaPronto,
    alta: panel.fuentes.alta,
    avance: panel.fuentes.avance,
    componentes: avanceDeComponentes(base.registro),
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
