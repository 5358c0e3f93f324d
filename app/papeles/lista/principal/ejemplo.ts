// Lo que la página pide abrir mientras la aplicación se fotografía: nada se abre.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { esDeOneDrive } from '../../../fuentes/ligas/comun/fuentes.ts';
import type { papeles } from '../comun/puente.ts';

/** Lo que se habría abierto: la corrida de un papel del legajo, una liga y lo que parece que llegó. Una escena lo lee. */
export const foto = {
  enLegajo: null as string | null,
  liga: null as string | null,
  llego: null as string | null,
};

type Ejemplo = Pick<
  Respuestas<typeof papeles>,
  'verEnLegajo' | 'abrirLigaDeFuente' | 'abrirLoQueLlego'
>;

export const ejemplo: Ejemplo = {
  verEnLegajo(corrida) {
    foto.enLegajo = corrida;
    return { ok: true, como: 'carpeta' };
  },
  abrirLoQueLlego({ ruta }) {
    foto.llego = ruta;
    return { ok: true };
  },
  abrirLigaDeFuente(url) {
    if (!esDeOneDrive(url)) return { error: 'Esa liga no lleva a OneDrive.' };
    foto.liga = url;
    return { ok: true };
  },
};
