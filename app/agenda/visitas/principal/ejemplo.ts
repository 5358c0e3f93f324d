// Abrir la visita final mientras la aplicación se fotografía: nada se anota en la auditoría.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { visitas } from '../comun/puente.ts';

/** Quién la habría abierto: una escena lo lee. */
export const foto = { abrieron: [] as string[] };

export const ejemplo: Respuestas<typeof visitas> = {
  abrirVisitaFinal({ quien }) {
    foto.abrieron.push(quien);
    return { ok: true, mensaje: 'Desde hoy la rutina llena del corte al cierre, y el cierre.' };
  },
};
