// El modo tutor de las fotos: sólo está cuando su escena lo prende, y nada se anota.

import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { Contestada, Tarjeta, tutor } from '../comun/puente.ts';

/**
 * The card and its solution arrive together from the program; `_respuesta` is separated before the
 * card is handed over.
 */
type DeEjemplo = Tarjeta & { _respuesta: { buena: number; explicacion: string } };

/** Lo que su escena pone. */
export const foto = {
  activo: false,
  caso: 'ficha' as 'ficha' | 'lector',
  apagado: false,
  contestada: false,
  sinCandado: false,
};

export function ejemplo(programa: Base['programa']): Respuestas<typeof tutor> {
  // Keeps promises rather than results, so two calls for the same case share one program run, even
  // while it is still going.
  const traidas = new Map<string, Promise<DeEjemplo>>();
  const laDelCaso = (caso: string): Promise<DeEjemplo> => {
    const traida =
      traidas.get(caso) ??
      programa('tutor.py', ['ejemplo', '--caso', caso, '--json']).then(
        ({ salida }) => ultimoJson(salida) as unknown as DeEjemplo,
      );
    traidas.set(caso, traida);
    return traida;
  };
  // Both flags count: the scene must be active and must not ask for the version without the tutor.
  const candado = () => foto.activo && !foto.sinCandado;

  return {
    tutorAjuste: async () => ({ candado: candado(), prendido: !foto.apagado }),
    async tutorCambiar({ prendido }) {
      foto.apagado = !prendido;
      return { ok: true, prendido };
    },
    async tutorDelPapel() {
      if (!candado() || foto.apagado) return { hay: false };
      // Pulls `_respuesta` out so the panel doesn't receive the right option along with the
      // question.
      const { _respuesta, ...tarjeta } = await laDelCaso(foto.caso);
      return foto.contestada ? { ...tarjeta, ya: 'acerto' as const } : tarjeta;
    },
    async tutorContestar({ opcion }): Promise<Contestada> {
      const { _respuesta: suya } = await laDelCaso(foto.caso);
      foto.contestada = true;
      // With `buena` 2, option 2 gives 'acerto', option 0 gives 'fallo' and null gives 'salto'.
      // Null is tested first so a skip isn't counted as a miss.
      const resultado = opcion === null ? 'salto' : opcion === suya.buena ? 'acerto' : 'fallo';
      return { ok: true, resultado, ...suya };
    },
  };
}
