import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { crearEvidencia } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

export const evidencia = ({ panel }: { panel: ElPanel }) => ({
  da: { respuestas: crearEvidencia(panel), ejemplo } satisfies Da,
});
