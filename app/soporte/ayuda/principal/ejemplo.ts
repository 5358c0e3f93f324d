// Lo que contesta este tema mientras la aplicación se fotografía: nada sale de la ventana.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { ayuda } from '../comun/puente.ts';
import { destino } from './ayuda.ts';

/** Lo que una escena de fotos puede leer o vaciar. */
export const foto = { ayudaAbierta: [] as string[] };

export const ejemplo: Pick<Respuestas<typeof ayuda>, 'abrirAyuda'> = {
  abrirAyuda(que) {
    if (destino(que) === null) return false;
    foto.ayudaAbierta.push(que);
    return true;
  },
};
