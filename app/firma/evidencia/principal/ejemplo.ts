// Mientras la aplicación se fotografía nada se anota ni se guarda.
import type { Llega, Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { Conclusion, DecisionDeIndicio, evidencia } from '../comun/puente.ts';

/** Lo que se habría anotado de cada riesgo y de cada propuesta. */
export const riesgosConcluidos: Llega<Conclusion>[] = [];
export const indiciosDecididos: Llega<DecisionDeIndicio>[] = [];

export const ejemplo: Respuestas<typeof evidencia> = {
  concluirRiesgo: async conclusion => {
    riesgosConcluidos.push(conclusion);
    return { ok: true };
  },
  decidirIndicio: async decision => {
    indiciosDecididos.push(decision);
    return { ok: true };
  },
  evidenciaEnWord: async () => ({ cancelado: true }),
};
