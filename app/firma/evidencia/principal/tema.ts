import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { hastaVerse } from '../../../cimientos/panel/principal/en_esta.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { crearEvidencia } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

export function evidencia({ panel }: { panel: ElPanel }) {
  const enEsta = hastaVerse(panel.enEsta, () => panel.ultimo()?.evidencia);
  return { da: { respuestas: crearEvidencia({ ...panel, enEsta }), ejemplo } satisfies Da };
}
