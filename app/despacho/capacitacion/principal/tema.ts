import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearCapacitacion } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  nube: Pick<Nube, 'configNube' | 'mandarEscrito'>;
}

export const capacitacion = ({ nube }: Necesita) => ({
  da: { respuestas: crearCapacitacion(nube.configNube, nube.mandarEscrito), ejemplo } satisfies Da,
});
