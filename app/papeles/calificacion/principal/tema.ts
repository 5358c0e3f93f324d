import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearCalificacion } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  sesiones: Pick<SesionesDeLaApp, 'asistentes' | 'trabaja' | 'quedoAMedias'>;
}

export function calificacion({ base, sesiones }: Necesita) {
  const { respuestas, clave, paso, sigue } = crearCalificacion({ ...base, ...sesiones });
  return {
    da: {
      respuestas,
      ejemplo,
      claves: { calificarPedidas: clave },
      siguePanel: sigue,
      pasosDeLaFila: [paso],
    } satisfies Da,
  };
}
