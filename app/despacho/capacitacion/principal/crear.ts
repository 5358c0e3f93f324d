// La capacitación de la gente del despacho. Todo vive en su nube: aquí no queda nada.
import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import { capacitacion as leer } from '../../../cimientos/nube/principal/cuenta.ts';
import type { MandarEscrito } from '../../../cimientos/nube/principal/escrito.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { mandar } from '../../gente/principal/operaciones.ts';
import type { capacitacion as tabla } from '../comun/puente.ts';
import type { Curso, FirmTraining, PorAnotar } from '../comun/registros.ts';
import { vistaCapacitacion } from '../comun/vista.ts';

const NO_SE_ANOTO = 'No se pudo anotar';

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

/** La nube guarda una sola evaluación: lo que otro socio escribió mientras se escribía ésta se queda, antes que ella. */
async function conLoDeOtro(
  config: CloudConfig,
  que: PorAnotar,
): Promise<PorAnotar | { error: string }> {
  if (!('competencia' in que) || que.habia === undefined) return que;
  const { datos, error } = await leer(config, undefined, NO_SE_ANOTO);
  if (!datos) return { error: error ?? NO_SE_ANOTO };
  const { personas } = datos as unknown as FirmTraining;
  const hoy = personas.find(({ id }) => id === que.id)?.competencia?.texto ?? '';
  if (hoy === que.habia) return que;
  const yaLaTrae = hoy.includes(que.competencia);
  return { ...que, competencia: yaLaTrae ? hoy : `${hoy} ${que.competencia}`.trim() };
}

/** Si la nube ya tiene ese curso, tal cual. */
async function yaEsta(
  config: CloudConfig,
  { id, ...curso }: { id?: string },
): Promise<boolean | { error: string }> {
  const { datos, error } = await leer(config, undefined, NO_SE_ANOTO);
  if (!datos) return { error: error ?? NO_SE_ANOTO };
  const { personas } = datos as unknown as FirmTraining;
  const suya = personas.find(una => (id === undefined ? una.yo : una.id === id));
  const dice = Object.entries(curso);
  return (suya?.cursos ?? []).some(uno =>
    dice.every(([campo, valor]) => uno[campo as keyof Curso] === valor),
  );
}

export function crearCapacitacion(
  configNube: () => Promise<CloudConfig | null>,
  mandarEscrito: MandarEscrito,
): Respuestas<typeof tabla> {
  /** El último curso que no se supo si quedó: pudo perderse sólo la respuesta, y la nube lo anotaría otra vez. */
  let sinSaber = '';
  return {
    capacitacion: async () => vistaCapacitacion(await leer(await configNube())),
    async anotarCapacitacion(que) {
      const config = await configNube();
      if (!config) return { error: 'Sin la nube del despacho no se anota.' };
      const suyo = await conLoDeOtro(config, que);
      if ('error' in suyo) return suyo;
      const cuerpo = { ...cuerpoDe(suyo), ...(que.id !== undefined && { id: String(que.id) }) };
      const dicho = JSON.stringify(cuerpo);
      if (dicho === sinSaber && 'curso' in cuerpo) {
        const esta = await yaEsta(config, cuerpo);
        if (typeof esta === 'object') return esta;
        sinSaber = '';
        if (esta) return { ok: true };
      }
      const hecho = await mandar(
        config,
        { ruta: '/v1/capacitacion', por: NO_SE_ANOTO, cuerpo },
        mandarEscrito,
      );
      sinSaber = 'error' in hecho ? dicho : '';
      return 'error' in hecho ? hecho : { ok: true };
    },
  };
}
