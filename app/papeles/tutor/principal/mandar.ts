// Lo que esta persona contestó llega a la nube del despacho: sólo qué papel, qué pregunta y si le atinó.
import { registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';

const CADA = 10 * 60_000;
/** Lo que la nube recibe en un pedido. */
const JUNTAS = 50;

/** Manda un cambio al registro de calidad del despacho. */
export type MandarACalidad = (cambio: {
  tipo: 'tutor';
  respuestas: Record<string, unknown>[];
}) => Promise<{ ok?: boolean }>;

interface Piezas {
  programa: CorrerPrograma;
  mandar: MandarACalidad;
  persona: () => Promise<string | null>;
}

export function crearMandar({ programa, mandar, persona }: Piezas) {
  const intentos = new Map<string, number>();
  /** Una a la vez por auditoría: la nube no sabría cuál viene repetida. */
  const enCamino = new Map<string, { otra: boolean }>();

  async function pasada(trabajo: string): Promise<void> {
    const suya = await persona();
    if (!suya) return;
    const dicho = await preguntar(
      programa,
      ['tutor.py', 'por_mandar', `--persona=${suya}`, '--json'],
      trabajo,
    );
    const todas = registros(dicho.respuestas);
    for (let i = 0; i < todas.length; i += JUNTAS) {
      const juntas = todas.slice(i, i + JUNTAS);
      const respuestas = juntas.map(({ id: _, ...una }) => una);
      if (!(await mandar({ tipo: 'tutor', respuestas })).ok) return;
      const ids = juntas.map(({ id }) => id).join(',');
      await preguntar(programa, ['tutor.py', 'mandadas', `--ids=${ids}`, '--json'], trabajo);
    }
  }

  return async function mandarTutor(trabajo: string, ya = false): Promise<void> {
    const va = enCamino.get(trabajo);
    if (va) {
      va.otra ||= ya;
      return;
    }
    if (!ya && Date.now() - (intentos.get(trabajo) ?? 0) < CADA) return;
    const esta = { otra: true };
    enCamino.set(trabajo, esta);
    try {
      while (esta.otra) {
        esta.otra = false;
        intentos.set(trabajo, Date.now());
        await pasada(trabajo);
      }
    } catch {
      // Se quedan en la auditoría hasta el siguiente intento.
    } finally {
      enCamino.delete(trabajo);
    }
  };
}
