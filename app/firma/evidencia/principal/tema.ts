import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { EnEsta } from '../../../cimientos/panel/principal/en_esta.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { crearEvidencia } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  panel: ElPanel;
  fechas: { enEsta: EnEsta };
}

export const evidencia = ({ panel, fechas: { enEsta } }: Necesita) => ({
  da: { respuestas: crearEvidencia({ ...panel, enEsta }), ejemplo } satisfies Da,
});
