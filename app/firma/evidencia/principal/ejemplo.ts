// Mientras la aplicación se fotografía nada se anota ni se guarda.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { DecisionDeIndicio, evidencia } from '../comun/puente.ts';

/** Lo que se habría anotado de cada propuesta. */
export const indiciosDecididos: DecisionDeIndicio[] = [];

export const ejemplo: Respuestas<typeof evidencia> = {
  concluirRiesgo: async () => ({ ok: true }),
  decidirIndicio: async decision => {
    indiciosDecididos.push(decision);
    return { ok: true };
  },
  evidenciaEnWord: async () => ({ cancelado: true }),
};
