import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { ejemplo } from './ejemplo.ts';
import { crearPortapapeles } from './portapapeles.ts';

export const chat = ({ base }: { base: Base }) => ({
  da: { respuestas: crearPortapapeles(base.escritorio.portapapeles), ejemplo } satisfies Da,
});
