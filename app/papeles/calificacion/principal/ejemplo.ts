// Lo que contesta la calificación mientras la aplicación se fotografía.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { calificacion } from '../comun/puente.ts';

export const ejemplo: Respuestas<typeof calificacion> = { anotarCalificar: () => true };
