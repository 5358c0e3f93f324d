import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { crearLitigios } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

export const litigios = ({ panel }: { panel: ElPanel }) => ({
  da: { respuestas: crearLitigios(panel), ejemplo } satisfies Da,
});
