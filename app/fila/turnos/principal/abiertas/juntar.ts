// Las aplicaciones que la persona puede cerrar para que le quede memoria libre, de la que más ocupa a
// la que menos.
import type { OpenApp } from '../../comun/memoria/espera.ts';

const MB = 2 ** 20;
/** Cerrar una que ocupe menos no ayuda. */
const MINIMO = 150 * MB;
const CUANTAS = 3;

export interface Grupo {
  nombre: string;
  bytes: number;
}

export function tamano(bytes: number): string {
  const mb = bytes / MB;
  return mb >= 1024
    ? `${(mb / 1024).toFixed(1)} GB`
    : `${Math.max(10, Math.round(mb / 10) * 10)} MB`;
}

/** Dos ventanas de la misma son una sola. */
export function lasQueMas(grupos: readonly Grupo[]): OpenApp[] {
  const juntas = new Map<string, number>();
  for (const { nombre, bytes } of grupos) juntas.set(nombre, (juntas.get(nombre) ?? 0) + bytes);
  return [...juntas]
    .filter(([, bytes]) => bytes >= MINIMO)
    .sort(([, a], [, b]) => b - a)
    .slice(0, CUANTAS)
    .map(([nombre, bytes]) => ({ nombre, bytes, tamano: tamano(bytes) }));
}

/** Un proceso y quién lo abrió. */
export interface Pariente {
  pid: number;
  ppid: number;
}

/** Quién abrió a quién: sirve para no tocar lo que sostiene a la aplicación o a Claude Code. */
export function parentela<P extends Pariente>(
  procesos: readonly P[],
  padreDe: (uno: P) => P | undefined,
) {
  const hijos = new Map<number, P[]>();
  for (const uno of procesos) {
    const padre = padreDe(uno);
    if (padre) hijos.set(padre.pid, [...(hijos.get(padre.pid) ?? []), uno]);
  }

  /** Él, lo que abrió y lo que eso abrió. */
  function conLosSuyos(uno: P, vistos = new Set<P>()): Set<P> {
    if (vistos.has(uno)) return vistos;
    vistos.add(uno);
    for (const hijo of hijos.get(uno.pid) ?? []) conLosSuyos(hijo, vistos);
    return vistos;
  }

  /** Él y quien lo abrió, hasta el primero. */
  function conSusPadres(uno: P): Set<P> {
    const vistos = new Set<P>();
    for (let este: P | undefined = uno; este && !vistos.has(este); este = padreDe(este))
      vistos.add(este);
    return vistos;
  }

  return { conLosSuyos, conSusPadres };
}
