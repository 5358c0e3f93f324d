// Las aplicaciones abiertas que más ocupan, leídas a lo más una vez por minuto y sólo mientras un papel
// espera memoria: para saberlo hay que mirar todos los procesos de la compu. No salen de ella.

import type { Sistema } from '../../../../cimientos/nucleo/principal/sistema.ts';
import { correrCorto } from '../../../../cimientos/programas/principal/corto.ts';
import { preguntarAWindows } from '../../../../cimientos/programas/principal/powershell.ts';
import type { OpenApp } from '../../comun/memoria/espera.ts';
import { deMac } from './mac.ts';
import { deWindows, GUION } from './windows.ts';

const ENTRE_LECTURAS = 55_000;
/** Pasado esto, la lista es de otra espera: esas aplicaciones ya pudieron cerrarse. */
const VALE = 5 * 60_000;

async function leerMac(): Promise<OpenApp[] | null> {
  const preguntas = [
    ['/usr/bin/lsappinfo', 'list'],
    ['/bin/ps', '-axww', '-o', 'pid=,ppid=,uid=,comm='],
    ['/usr/bin/top', '-l', '1', '-stats', 'pid,mem'],
  ].map(([programa, ...args]) => correrCorto(programa!, args, 20_000));
  const dichos = await Promise.all(preguntas);
  if (dichos.some(({ codigo }) => codigo !== 0)) return null;
  const [lsappinfo, ps, top] = dichos.map(({ salida }) => salida) as [string, string, string];
  return deMac({ lsappinfo, ps, top }, { pid: process.pid, uid: process.getuid!() });
}

type DeQue = Pick<Sistema, 'plataforma' | 'entorno'>;

/** Null donde no se sabe preguntar o si algo falló. */
async function leer(sistema: DeQue): Promise<OpenApp[] | null> {
  if (sistema.plataforma === 'darwin') return leerMac();
  if (sistema.plataforma !== 'win32') return null;
  const salida = await preguntarAWindows(sistema, GUION, 60_000);
  return salida === null ? null : deWindows(salida, process.pid, sistema.entorno.SystemRoot);
}

export function crearAbiertas(sistema: DeQue, ahora: () => number) {
  let apps: readonly OpenApp[] = [];
  let acabo = Number.NEGATIVE_INFINITY;
  let leyendo = false;

  return {
    /** Las de la última lectura; ninguna si no se pudo. */
    apps: () => (ahora() - acabo < VALE ? apps : []),
    async leerAbiertas(): Promise<void> {
      if (leyendo || ahora() - acabo < ENTRE_LECTURAS) return;
      leyendo = true;
      apps = (await leer(sistema).catch(() => null)) ?? [];
      acabo = ahora();
      leyendo = false;
    },
  };
}
