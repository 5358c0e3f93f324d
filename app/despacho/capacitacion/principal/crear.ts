// La capacitación de la gente del despacho. Todo vive en su nube: aquí no queda nada.
import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import { capacitacion as leer } from '../../../cimientos/nube/principal/cuenta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { mandar } from '../../gente/principal/operaciones.ts';
import type { capacitacion as tabla } from '../comun/puente.ts';
import type { PorAnotar } from '../comun/registros.ts';
import { vistaCapacitacion } from '../comun/vista.ts';

/** Sólo lo que toca a lo que se pidió, en el orden en que manda. */
function cuerpoDe(que: PorAnotar): object {
  if ('quitar' in que) return { quitar: String(que.quitar) };
  if ('competencia' in que) return { competencia: String(que.competencia) };
  const { fecha, horas, tema, curso, de } = que;
  return {
    fecha: String(fecha ?? ''),
    horas: Number(horas),
    tema: String(tema ?? ''),
    curso: String(curso ?? ''),
    ...(de && { de: String(de) }),
  };
}

export const crearCapacitacion = (
  configNube: () => Promise<CloudConfig | null>,
): Respuestas<typeof tabla> => ({
  capacitacion: async () => vistaCapacitacion(await leer(await configNube())),
  async anotarCapacitacion(que) {
    const config = await configNube();
    if (!config) return { error: 'Sin la nube del despacho no se anota.' };
    const hecho = await mandar(config, {
      ruta: '/v1/capacitacion',
      por: 'No se pudo anotar',
      cuerpo: { ...cuerpoDe(que), ...(que.id !== undefined && { id: String(que.id) }) },
    });
    return 'error' in hecho ? hecho : { ok: true };
  },
});
