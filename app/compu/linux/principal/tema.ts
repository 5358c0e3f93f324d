import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearPreparacion } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

export function linuxPorPreparar({ base }: { base: Base }) {
  const { respuestas, ...paraVecinos } = crearPreparacion(base);
  return { ...paraVecinos, da: { respuestas, ejemplo } satisfies Da };
}
