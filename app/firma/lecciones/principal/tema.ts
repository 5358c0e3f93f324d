import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { cambioDe } from '../../../cimientos/panel/principal/fuentes.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { crearLecciones } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Pick<Base, 'conocida' | 'programa'>;
  panel: Pick<ElPanel, 'enEsta'>;
}

export const lecciones = ({ base, panel }: Necesita) => ({
  da: {
    respuestas: crearLecciones({ ...base, enEsta: panel.enEsta }),
    ejemplo,
    claves: { lecciones: cambioDe('lecciones.json') },
  } satisfies Da,
});
