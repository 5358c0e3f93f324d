// Cómo se sabe si hay internet y si la nube contesta, a partir de lo que dio cada revisión.
import type { ConnectivityState } from './registros.ts';

/** Cada cuánto se revisa si todo contesta, y cada cuánto si algo no: el aviso de arriba se quita en cuanto vuelve. */
export const CADA = 2 * 60_000;
export const CADA_SIN = 15_000;
/** Revisiones seguidas sin respuesta para darlo por perdido si el sistema dice que sí hay. */
export const FALLAS = 2;
/** Cuánto se ve «Volvió el internet». */
export const VOLVIO = 10_000;

export const INICIAL: ConnectivityState = {
  sinInternet: false,
  sinNube: false,
  desde: null,
  fallas: 0,
  volvio: null,
  t: 0,
};

/** Lo que dio una revisión; null es que no se preguntó. */
export interface Senales {
  /** Lo que dice el sistema: sólo se le cree cuando dice que no hay. */
  sistema?: boolean;
  anthropic: boolean | null;
  nube: boolean | null;
}

/** Con internet, la compu corrige su hora: la de cuando volvió puede quedar adelante. */
const reciente = (volvio: number | null, ahora: number): volvio is number =>
  volvio !== null && Math.abs(ahora - volvio) < VOLVIO;

export function evaluar(
  antes: ConnectivityState | null | undefined,
  { sistema = true, anthropic, nube }: Senales,
  ahora = Date.now(),
): ConnectivityState {
  const previo = antes ?? INICIAL;
  const fallas = !sistema || anthropic === false ? previo.fallas + 1 : 0;
  const sinInternet = !sistema || fallas >= FALLAS;
  const acabaDeVolver = previo.sinInternet && !sinInternet;
  return {
    sinInternet,
    // Si Claude no contestó, a la nube no se le preguntó: sigue como estaba.
    sinNube: !sinInternet && (anthropic === false ? previo.sinNube : nube === false),
    desde: sinInternet ? (previo.sinInternet ? previo.desde : ahora) : null,
    fallas,
    volvio: acabaDeVolver ? ahora : reciente(previo.volvio, ahora) ? previo.volvio : null,
    t: ahora,
  };
}

/** Nadie lo ha revisado, o falló una sola vez: lo que gasta sin internet espera a saberlo. */
export const enDuda = ({ t, fallas, sinInternet }: ConnectivityState): boolean =>
  t === 0 || (fallas > 0 && !sinInternet);

/** En cuánto tiempo toca la siguiente revisión. */
export const siguiente = (estado: ConnectivityState): number =>
  estado.sinInternet || estado.sinNube || estado.fallas > 0 ? CADA_SIN : CADA;

/** Un programa no llegó a la nube, o ella no contestó a tiempo: lo que iba a mandar se guarda para después. */
export const esDeConexion = (por: string | undefined): boolean =>
  por === 'sin_conexion' || por === 'nube_tardo';

/** Tampoco se sabe qué habría dicho si contestó otra cosa. */
export const noContestoLaNube = (por: string | undefined): boolean =>
  esDeConexion(por) || por === 'nube_no_contesta';

export const acabaDeVolver = (estado: ConnectivityState, ahora: number): boolean =>
  reciente(estado.volvio, ahora);
