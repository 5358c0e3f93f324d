import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { hastaVerse } from '../../../cimientos/panel/principal/en_esta.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { crearDelSocio } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

export function delSocio({ panel }: { panel: Pick<ElPanel, 'enEsta' | 'ultimo'> }) {
  const seVe = () => {
    const { marcha, incorrecciones, auditable } = panel.ultimo() ?? {};
    return [marcha, incorrecciones, auditable];
  };
  const enEsta = hastaVerse(panel.enEsta, seVe);
  return { da: { respuestas: crearDelSocio({ enEsta }), ejemplo } satisfies Da };
}
