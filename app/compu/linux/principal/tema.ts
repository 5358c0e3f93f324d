/*
 * Builds the preparation from the core's base and splits the result: `respuestas` goes into `da`,
 * while everything else is handed over for other modules to use.
 */
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearPreparacion } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

export function linuxPorPreparar({ base }: { base: Base }) {
  const { respuestas, ...paraVecinos } = crearPreparacion(base);
  const trabajo = () => ({ preparando: paraVecinos.preparandoLinux() });
  return { ...paraVecinos, da: { respuestas, ejemplo, trabajo } satisfies Da };
}
