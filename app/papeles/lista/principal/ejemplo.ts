// Lo que la página pide abrir mientras la aplicación se fotografía: nada se abre.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { esDeOneDrive } from '../../../fuentes/ligas/comun/fuentes.ts';
import type { papeles } from '../comun/puente.ts';

/** Lo que se habría abierto: la corrida de un papel del legajo y una liga. Una escena lo lee. */
export const foto = { enLegajo: null as string | null, liga: null as string | null };

type Ejemplo = Pick<Respuestas<typeof papeles>, 'verEnLegajo' | 'abrirLigaDeFuente'>;

export const ejemplo: Ejemplo = {
  verEnLegajo(corrida) {
    foto.enLegajo = corrida;
    return { ok: true, como: 'carpeta' };
  },
  abrirLigaDeFuente(url) {
    if (!esDeOneDrive(url)) return { error: 'Esa liga no lleva a OneDrive.' };
    foto.liga = url;
    return { ok: true };
  },
};
