// Copiar mientras la aplicación se fotografía: el portapapeles de la persona no se toca.
import { crearPortapapeles } from './portapapeles.ts';

/** Lo último que se copió; lo comparan las escenas. */
export const foto = { copiado: null as { texto: string; html?: string } | null };

export const ejemplo = crearPortapapeles({
  async escribir(que) {
    foto.copiado = que;
  },
});
