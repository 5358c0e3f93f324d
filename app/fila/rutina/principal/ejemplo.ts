// La rutina del día mientras la aplicación se fotografía: se escoge, y no corre.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { normalizar, paraPantalla } from '../comun/horario.ts';
import type { rutina } from '../comun/puente.ts';

let escogida = normalizar({ modo: 'sola' });

export const ejemplo: Respuestas<typeof rutina> = {
  rutina: () => paraPantalla(escogida),
  guardarRutina(horario) {
    escogida = normalizar({ ...escogida, ...horario });
    return paraPantalla(escogida);
  },
  apartarRutina: () => true,
  rutinaCorrio: () => true,
  responderRutina(decision) {
    return { ...paraPantalla(escogida), pausada: decision === 'pausar' };
  },
};
