import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearGente, type Piezas } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  nube: Nube;
  entrada: Pick<Piezas, 'papelElegido' | 'elegirPapel'>;
}

export const gente = ({ nube, entrada }: Necesita) => ({
  da: { respuestas: crearGente({ ...entrada, nube }), ejemplo } satisfies Da,
});
