// Lo que un papel espera y parece que ya llegó, y los papeles que esperan exactamente lo mismo.
import { agrupar } from '../../../cimientos/nucleo/comun/agrupar.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { esperaLaFinal } from '../../../cimientos/panel/comun/visitas.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';

export interface Llegada {
  /** El asistente ya abrió el archivo y es lo que faltaba; si no, sólo se vio su nombre. */
  ya: boolean;
  archivo: string;
  /** En qué carpeta está, y su lugar en ella. */
  de?: string;
  ruta?: string;
  /** Cuántos archivos más se parecen. */
  mas: number;
  /** Su copia todavía no llega a esta compu. */
  sinCopia?: boolean;
}

export function llegada({ estado, llego, parece }: Papel): Llegada | null {
  if (estado !== 'espera') return null;
  if (llego?.archivo) return { ya: true, archivo: llego.archivo, mas: 0 };
  if (!parece?.archivo) return null;
  const { archivo, de, ruta, mas = 0, en_copia } = parece;
  return { ya: false, archivo, de, ruta, mas, ...(en_copia === false && { sinCopia: true }) };
}

export const claveDeLlegada = (una: Llegada | null): string =>
  una ? `${una.ya ? 'ya' : 'parece'}|${una.archivo}` : '';

/** «2 ya llegaron · en 3 parece que ya llegó», o null si no ha llegado nada. */
export function cuentaLlegadas(todas: readonly (Llegada | null)[]): string | null {
  const ya = todas.filter(una => una?.ya).length;
  const parece = todas.filter(una => una && !una.ya).length;
  const partes = [
    ya > 0 && `${ya} ya ${ya === 1 ? 'llegó' : 'llegaron'}`,
    parece > 0 && `en ${parece} parece que ya llegó`,
  ].filter(parte => parte !== false);
  return partes.length > 0 ? conMayuscula(partes.join(' · ')) : null;
}

export const claveDeIguales = (papel: Papel): string =>
  [papel.nota?.trim(), claveDeLlegada(llegada(papel))].filter(Boolean).join('|');

const DESDE = 3;

/**
 * Desde tres que esperan lo mismo, juntos en el lugar del primero; los demás, solos. Al final, los que
 * sólo esperan su visita: de esos todavía no hay nada que hacer.
 */
export function losIguales<P extends Papel>(papeles: readonly P[]): P[][] {
  const porClave = agrupar(papeles, claveDeIguales);
  const puestas = new Set<string>();
  const grupos = papeles.flatMap(papel => {
    const clave = claveDeIguales(papel);
    const iguales = porClave.get(clave)!;
    if (!clave || iguales.length < DESDE) return [[papel]];
    if (puestas.has(clave)) return [];
    puestas.add(clave);
    return [iguales];
  });
  const alFinal = (grupo: P[]) => grupo.every(uno => esperaLaFinal(uno));
  return [...grupos.filter(uno => !alFinal(uno)), ...grupos.filter(alFinal)];
}
