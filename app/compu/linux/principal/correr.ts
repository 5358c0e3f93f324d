// Correr el guion que prepara Linux y seguirlo renglón por renglón.
import type { ChildProcess } from 'node:child_process';
import { access } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { rutaDePowerShell } from '../../../../escritorio/powershell.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { lanzar } from '../../../cimientos/programas/principal/lanzar.ts';
import { porRenglones } from '../../../cimientos/programas/principal/renglones.ts';
import { avance } from '../comun/pasos.ts';
import type { AvanceLinux, PreparacionDeLinux } from '../comun/puente.ts';
import { errorLlano, leer, limpiar, sinVirtualizacion, ultimos } from './renglones.ts';

const GUARDADOS = 400;
/** Un `wsl.exe` que siga vivo puede retener la salida del guion; lo último que dijo llega antes. */
const ESPERA_SALIDA = 2000;
/** Con este código, Windows pide reiniciarse. Fuera de Windows, donde corren las pruebas, no pasan de 255. */
const FALTA_REINICIAR = process.platform === 'win32' ? 3010 : 3010 % 256;

const SIN_GUION =
  'A Varemo le falta el archivo con que prepara tu compu: parece que tu antivirus lo apartó. Restáuralo desde su cuarentena o vuelve a instalar Varemo encima del de antes.';
const SIN_POWERSHELL = 'No se pudo abrir PowerShell para preparar tu compu.';

interface Piezas {
  sistema: Sistema;
  distro: string;
  bitacora: string;
  alAvanzar: (avance: AvanceLinux) => void;
}

/** Lo que Windows corre para volver a abrir la aplicación después de reiniciarse. */
const reabrir = (): string =>
  [process.execPath, ...process.argv.slice(1)].map(parte => `"${parte}"`).join(' ');

/**
 * PowerShell hands whatever follows the `-File` path to the script, so its own switches must come
 * before it and the script's parameters after.
 */
function abrir(guion: string, { sistema, distro, bitacora }: Piezas): ChildProcess {
  const { entorno, recursos } = sistema;
  const args = [
    '-NoProfile',
    '-ExecutionPolicy',
    'Bypass',
    '-File',
    guion,
    '-Etapa',
    'todo',
    '-Distro',
    distro,
    '-Bitacora',
    bitacora,
    '-Requisitos',
    join(recursos, 'plugin', 'requirements.txt'),
  ];
  return lanzar(rutaDePowerShell(entorno), args, {
    entorno: { ...entorno, VAREMO_REABRIR: reabrir() },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
}

/** Su código de salida cuando ya dijo todo; null si no arrancó. */
const alAcabar = (hijo: ChildProcess): Promise<number | null> =>
  new Promise(contestar => {
    // The first answer wins, since a promise settles once. A child killed by a signal has a null
    // code, turned into -1 so that null keeps meaning that it never started.
    hijo.on('error', () => contestar(null));
    hijo.on('close', codigo => contestar(codigo ?? -1));
    // `exit` can come while another process still holds the pipes, which delays `close`. After the
    // wait the answer is given anyway and our ends are closed; if `close` came first, this changes
    // nothing.
    hijo.on('exit', codigo => {
      setTimeout(() => {
        contestar(codigo ?? -1);
        hijo.stdout?.destroy();
        hijo.stderr?.destroy();
      }, ESPERA_SALIDA).unref();
    });
  });

export async function correrPreparacion(piezas: Piezas): Promise<PreparacionDeLinux> {
  const guion = join(piezas.sistema.recursos, 'windows', 'preparar_windows.ps1');
  try {
    await access(guion);
  } catch {
    return { error: SIN_GUION };
  }

  const salida: string[] = [];
  let paso = 0;
  let error: string | null = null;
  let falta: string | null = null;

  // Both streams feed the same `salida`, but only a stream given an `entiende` is searched for
  // announcements.
  const oir = (flujo: Readable, entiende: (renglon: string) => void = () => {}) =>
    porRenglones(flujo, crudo => {
      const renglon = limpiar(crudo);
      salida.push(renglon);
      if (salida.length > GUARDADOS) salida.shift();
      entiende(renglon);
    });

  // An announcement without an error or a missing piece keeps the earlier one, so the last known
  // reason survives until the end.
  function entender(renglon: string): void {
    const anuncio = leer(renglon);
    if (!anuncio) return;
    error = anuncio.error ?? error;
    falta = anuncio.falta ?? falta;
    if (!anuncio.paso) return;
    // Progress never goes back: steps 1, 4, 3 are reported as 1, 4, 4.
    paso = Math.max(paso, anuncio.paso);
    piezas.alAvanzar(avance(paso, anuncio.permiso));
  }

  let codigo: number | null = null;
  try {
    const hijo = abrir(guion, piezas);
    // Listen in the same turn as the launch: a failed start is emitted as `error` later, and
    // without a listener it would be thrown.
    const acabo = alAcabar(hijo);
    oir(hijo.stdout!, entender);
    oir(hijo.stderr!);
    codigo = await acabo;
  } catch {
    // Windows no dejó ni intentarlo.
  }
  // Null covers both a launch that threw and one that emitted `error`.
  if (codigo === null) return { error: SIN_POWERSHELL };
  if (codigo === 0) return { ok: true };
  // Outside Windows an exit code keeps its low byte: 3010 - 11 × 256 = 194.
  if (codigo === FALTA_REINICIAR) return { reiniciar: true };
  return {
    error: errorLlano(error, { paso, falta, salida }),
    ultimos: ultimos(salida),
    virtualizacion: sinVirtualizacion(salida),
    paso,
  };
}
