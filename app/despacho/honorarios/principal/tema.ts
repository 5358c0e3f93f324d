/*
 * Wires the fee feature together: it hands the cloud and audit calls it receives to the builders
 * in crear.ts and returns their results, with the example alongside.
 */
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { AuditoriaConocida } from '../../encargados/comun/vista.ts';
import { crearHonorarios, crearLoQueSeCobra, type Piezas } from './crear.ts';
import { crearEjemplo } from './ejemplo.ts';

interface Necesita {
  nube: Pick<Nube, 'configNube' | 'mandarEscrito' | 'yoEnElDespacho'>;
  auditorias: { listaAuditorias: Piezas['auditorias'] };
  encargados: { auditoriasParaEquipos: () => Promise<readonly AuditoriaConocida[]> };
}

export function honorarios({ nube, auditorias, encargados }: Necesita) {
  const piezas = {
    configNube: nube.configNube,
    // Goes through the object on each call, while configNube is read once when honorarios runs.
    auditorias: () => auditorias.listaAuditorias(),
  };
  return {
    loQueSeCobra: crearLoQueSeCobra(piezas),
    da: {
      respuestas: crearHonorarios({
        ...piezas,
        mandarEscrito: nube.mandarEscrito,
        delDespacho: () => encargados.auditoriasParaEquipos(),
      }),
      ejemplo: crearEjemplo(() => nube.yoEnElDespacho()?.rol ?? null),
    } satisfies Da,
  };
}
