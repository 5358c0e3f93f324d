// Lo que la nube contesta cuando quiere, para quien escribe con cada tecla y no la puede esperar.
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';

const PRONTO = 120;
/** Después de esto ya no se cuenta con que llegue. */
const DEMASIADO = 6000;

/** Contesta lo último que se supo; `llega` dice que la primera respuesta todavía viene en camino. */
export function sinEsperar<T>(
  leer: () => Promise<T>,
  vale = 0,
): () => Promise<{ dato: T | null; llega: boolean }> {
  let ultimo: { dato: T | null; cuando: number } | null = null;
  let enCurso: Promise<unknown> | null = null;
  let desde = 0;
  return async () => {
    if (!enCurso && (!ultimo || Date.now() - ultimo.cuando >= vale)) {
      desde = Date.now();
      enCurso = leer()
        .catch(() => null)
        .then(dato => {
          // Sin respuesta vale lo último que se supo, y se vuelve a preguntar.
          ultimo =
            dato === null
              ? { dato: ultimo?.dato ?? null, cuando: 0 }
              : { dato, cuando: Date.now() };
          enCurso = null;
        });
    }
    if (enCurso) await aLoMas(PRONTO, enCurso);
    return { dato: ultimo?.dato ?? null, llega: !ultimo && Date.now() - desde < DEMASIADO };
  };
}
