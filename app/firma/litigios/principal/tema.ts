import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { EnEsta } from '../../../cimientos/panel/principal/en_esta.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { crearLitigios } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  panel: ElPanel;
  fechas: { enEsta: EnEsta };
}

export const litigios = ({ panel, fechas: { enEsta } }: Necesita) => ({
  da: { respuestas: crearLitigios({ ...panel, enEsta }), ejemplo } satisfies Da,
});
