// La carpeta `.varemo` de la persona: lo que no es de una sola auditoría y el plugin también lee.
import { join } from 'node:path';
import type { Linux } from '../../linux/principal/tipos.ts';
import type { Sistema } from '../../nucleo/principal/sistema.ts';

/** Se pregunta cada vez: en Windows es la de Linux en cuanto Linux dice cuál es. */
export function crearCasaVaremo(sistema: Pick<Sistema, 'casa'>, linux: Linux): () => string {
  return () => {
    if (linux.activo()) {
      try {
        return join(linux.casa(), '.varemo');
      } catch {
        // Linux todavía no contesta: mientras, la de Windows.
      }
    }
    return join(sistema.casa, '.varemo');
  };
}

/** En Windows, mientras Linux no dice cuál es su cuenta, la carpeta de verdad no se alcanza. */
export const casaConocida = (linux: Pick<Linux, 'activo' | 'casa'>): boolean => {
  try {
    return !linux.activo() || Boolean(linux.casa());
  } catch {
    return false;
  }
};
