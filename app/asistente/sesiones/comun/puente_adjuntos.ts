// Lo que la página pide para subir archivos con un mensaje.
import { pide } from '../../../cimientos/puente/comun/tabla.ts';

export const adjuntos = {
  /** Guarda la imagen del portapapeles en un archivo y contesta su ruta; null si no hay ninguna. */
  pegarImagen: pide<() => string | null>('chat:pegar'),
};
