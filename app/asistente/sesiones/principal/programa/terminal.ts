// Un paso de Claude Code corrido como lo correría la persona en su terminal. La aplicación abierta
// desde el Dock no hereda lo que su intérprete le pone (proxies, certificados); su terminal sí.
import { accessSync, constants, statSync } from 'node:fs';
import { userInfo } from 'node:os';
import {
  lanzar,
  terminar,
  terminarRestos,
} from '../../../../cimientos/programas/principal/lanzar.ts';
import { TOPE_INSTALAR } from './claude.ts';
import type { Equipo } from './equipo.ts';

const GRACIA = 5000;

export type PasoDeCuenta = 'actualizar' | 'volver';

/** Lo que decide quien lleva la versión probada: qué se corre, con qué intérprete y qué entorno. */
export interface ReglasDeCuenta {
  argumentosDeLaCuenta(
    que: PasoDeCuenta,
    datos: { version?: string | undefined; windows: boolean; distro: string },
  ): string[] | null;
  shellDeLaCuenta(candidatos: readonly string[]): string;
  entornoDeLaCuenta(entorno: NodeJS.ProcessEnv): NodeJS.ProcessEnv;
}

export interface ResultadoDePaso {
  codigo: number;
  /** Se pasó de su tope. */
  tarde: boolean;
  /** Con qué programa corrió. */
  shell: string | null;
}

export interface OrdenDeCuenta {
  programa: string;
  args: string[];
  cwd?: string;
  entorno: NodeJS.ProcessEnv;
}

const ejecutable = (ruta: string | null | undefined): ruta is string => {
  if (!ruta) return false;
  try {
    accessSync(ruta, constants.X_OK);
    return statSync(ruta).isFile();
  } catch {
    return false;
  }
};

const shellDelRegistro = () => {
  try {
    return userInfo().shell;
  } catch {
    return null;
  }
};

export function ordenDeLaCuenta(
  equipo: Equipo,
  reglas: ReglasDeCuenta,
  que: PasoDeCuenta,
  version?: string,
): OrdenDeCuenta | null {
  const { linux, sistema } = equipo;
  const windows = linux.activo();
  const args = reglas.argumentosDeLaCuenta(que, { version, windows, distro: linux.DISTRO });
  if (!args) return null;
  const base = sistema.entorno;
  if (windows) return { programa: linux.exe(), args, entorno: { ...base } };
  return {
    programa: reglas.shellDeLaCuenta([base.SHELL, shellDelRegistro()].filter(ejecutable)),
    args,
    cwd: base.HOME || sistema.casa,
    entorno: reglas.entornoDeLaCuenta(base),
  };
}

/** Corre el paso. Lo que escribe no se lee ni se guarda: puede traer la dirección de un proxy. */
export function porLaCuenta(
  orden: OrdenDeCuenta | null,
  tope = TOPE_INSTALAR,
): Promise<ResultadoDePaso> {
  if (!orden) return Promise.resolve({ codigo: -1, tarde: false, shell: null });
  const { programa, args, cwd, entorno } = orden;
  const nombre = programa.replaceAll('\\', '/').split('/').at(-1) ?? '';
  const shell = nombre.replace(/\.exe$/i, '');
  return new Promise(contestar => {
    let tarde = false;
    const relojes: NodeJS.Timeout[] = [];
    const acabar = (codigo: number | null) => {
      relojes.forEach(clearTimeout);
      contestar({ codigo: codigo ?? -1, tarde, shell });
    };
    try {
      const hijo = lanzar(programa, args, { cwd, entorno, stdio: 'ignore' });
      hijo.on('error', () => acabar(-1));
      hijo.on('exit', codigo => {
        // Nada de lo que abrieron sus archivos de inicio sigue corriendo.
        terminarRestos(hijo);
        acabar(codigo);
      });
      relojes.push(
        setTimeout(() => {
          tarde = true;
          terminar(hijo);
          relojes.push(setTimeout(() => terminar(hijo, 'SIGKILL'), GRACIA));
        }, tope),
      );
    } catch {
      acabar(-1);
    }
  });
}
