// Lo que contesta la calificación mientras la aplicación se fotografía.
import type { calificacion } from '../../comun/calificacion/puente.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';

export const ejemplo: Respuestas<typeof calificacion> = { anotarCalificar: () => true };
