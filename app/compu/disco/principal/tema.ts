import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearDisco } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  copiasDelDespacho: { carpeta(): string };
}

export const disco = (casa: Necesita) => ({
  da: {
    respuestas: crearDisco({ ...casa.base, copias: () => casa.copiasDelDespacho.carpeta() }),
    ejemplo,
  } satisfies Da,
});
