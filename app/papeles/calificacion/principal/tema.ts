/*
 * Wires automatic grading into the application. It builds the grading pieces from the base, the
 * sessions and two live checks, then hands them over in the shape `Da` asks for: answers for the
 * page, the remembered key, the panel follower, the queue step and the handler for a closed audit.
 */
import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import { hacePapeles } from '../../../cimientos/nube/comun/yo.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { enReserva } from '../../../fila/preparacion/principal/pausa.ts';
import type { Limites } from '../../../fila/turnos/principal/limites.ts';
import { crearCalificacion } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  fila: { limites: Pick<Limites, 'paraPausas'> };
  nube: Pick<Nube, 'yoEnElDespacho'>;
  sesiones: Pick<
    SesionesDeLaApp,
    'asistentes' | 'decirle' | 'encargos' | 'trabaja' | 'quedoAMedias' | 'seDetuvo'
  >;
}

export function calificacion({ base, fila, nube, sesiones }: Necesita) {
  const { respuestas, clave, mudar, paso, sigue } = crearCalificacion({
    ...base,
    ...sesiones,
    // Read on every call, so a pass of the queue uses the limits of that moment. Anything but null
    // holds back repeat requests.
    frena: () => enReserva(fila.limites.paraPausas.leer()) !== null,
    hacePapeles: () => hacePapeles(nube.yoEnElDespacho()),
  });
  return {
    da: {
      respuestas,
      ejemplo,
      claves: { calificarPedidas: clave },
      siguePanel: sigue,
      pasosDeLaFila: [paso],
      sigueAuditorias: {
        // Without `hoy` there is no new folder, so the noted runs stay as they are.
        cerrada: (trabajo: string, _: boolean, hoy?: string) => hoy && mudar(trabajo, hoy),
      },
    } satisfies Da,
  };
}
