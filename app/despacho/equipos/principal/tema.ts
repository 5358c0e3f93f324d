import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearEquipos, type Piezas } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  nube: Pick<Nube, 'configNube'>;
  encargados: Pick<Piezas, 'auditoriasParaEquipos' | 'seConocenTodas'>;
}

export const equipos = ({ nube, encargados }: Necesita) => ({
  da: {
    respuestas: crearEquipos({
      configNube: nube.configNube,
      auditoriasParaEquipos: encargados.auditoriasParaEquipos,
      seConocenTodas: encargados.seConocenTodas,
    }),
    ejemplo,
  } satisfies Da,
});
