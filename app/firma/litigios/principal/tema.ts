import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { hastaVerse } from '../../../cimientos/panel/principal/en_esta.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { crearLitigios } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

export function litigios({ panel }: { panel: ElPanel }) {
  const enEsta = hastaVerse(panel.enEsta, () => panel.ultimo()?.litigios);
  return { da: { respuestas: crearLitigios({ ...panel, enEsta }), ejemplo } satisfies Da };
}
