// Lo que las sesiones necesitan saber de esta compu, y el único modo en que abren un programa:
// dentro de Linux cuando la aplicación es de Windows, directo en lo demás.
import type { ChildProcess, StdioOptions } from 'node:child_process';
import type { Linux } from '../../../../cimientos/linux/principal/tipos.ts';
import type { Sistema } from '../../../../cimientos/nucleo/principal/sistema.ts';
import { lanzar } from '../../../../cimientos/programas/principal/lanzar.ts';

export interface Equipo {
  sistema: Pick<Sistema, 'plataforma' | 'casa' | 'entorno' | 'datos'>;
  linux: Linux;
}

export interface ComoLanzar {
  cwd?: string | undefined;
  entorno: NodeJS.ProcessEnv;
  stdio?: StdioOptions;
}

export function lanzarEn(
  { linux }: Equipo,
  programa: string,
  args: readonly string[],
  { cwd, entorno, stdio = 'pipe' }: ComoLanzar,
): ChildProcess {
  return linux.activo()
    ? linux.correr(programa, args, { cwd, entorno, stdio })
    : lanzar(programa, args, { cwd, entorno, stdio });
}
