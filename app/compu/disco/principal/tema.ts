import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearDisco } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

export const disco = ({ base }: { base: Base }) => ({
  da: { respuestas: crearDisco({ ...base, hayCopiasDeOtras: null }), ejemplo } satisfies Da,
});
