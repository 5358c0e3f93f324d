// Medir esta compu. Lo que no se pudo medir, o no contestó a tiempo, queda sin saberse.
import { readFile, statfs } from 'node:fs/promises';
import { release } from 'node:os';
import { dirname, join } from 'node:path';
import type { Linux } from '../../../cimientos/linux/principal/tipos.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { correrCorto } from '../../../cimientos/programas/principal/corto.ts';
import type { Interprete } from '../../../cimientos/programas/principal/interprete.ts';
import { diasEncendida } from '../../../fila/turnos/principal/memoria.ts';
import { GB, type LoMedido, MEMORIA_MINIMA, revisar } from '../comun/revisar.ts';
import type { ComputerCheck, ComputerFault, PythonProbe } from '../comun/revision.ts';
import type { WindowsProbe } from '../comun/windows.ts';
import { faltantes, leerLista } from './archivos.ts';
import { APLICACIONES, paqueteDe } from './mover.ts';
import { type Correr, sondaAntivirus, sondaPython, sondaWindows } from './sondas.ts';

const SEGUNDO = 1000;

/** Lo que otros temas saben de la compu; lo que nadie puso no se revisa. */
export interface DeOtros {
  /** Se está preparando Linux: todavía no está listo, aunque conteste. */
  preparandoLinux: (() => boolean) | null;
  /** La falta de los paquetes de Python, si falta alguno. */
  faltaPaquetes: ((python: PythonProbe | null) => Promise<ComputerFault | null>) | null;
}

export interface PiezasDeMedir {
  sistema: Sistema;
  linux: Pick<Linux, 'activo' | 'exe' | 'revisar'>;
  interprete: Pick<Interprete, 'PYTHON' | 'adentro'>;
  anotar: (texto: string) => void;
  /** El antivirus que se quedó en pausa. */
  enPausa: () => string | null;
  /** Los antivirus que se vieron al cuidar que ninguno se quede en pausa; null si todavía no se mira. */
  antivirus: () => readonly string[] | null;
  deOtros: DeOtros;
  correr?: Correr;
  /** La del sistema operativo; vacía si no se supo. */
  version?: () => Promise<string>;
}

export type LaRevision = Omit<ComputerCheck, 'avisado'>;

async function espacioLibre(casa: string): Promise<number | null> {
  const disco = await aLoMas(5 * SEGUNDO, statfs(casa)).catch(() => null);
  return disco && disco.bavail * disco.bsize;
}

export async function versionDelSistema(
  plataforma: NodeJS.Platform,
  correr: Correr,
): Promise<string> {
  if (plataforma === 'win32') return release();
  if (plataforma === 'darwin')
    return (await correr('/usr/bin/sw_vers', ['-productVersion'], 5 * SEGUNDO)).salida.trim();
  const suyo = await readFile('/etc/os-release', 'utf8').catch(() => '');
  return /^PRETTY_NAME="?([^"\n]+)/m.exec(suyo)?.[1] ?? '';
}

/** Abierta desde donde la bajaron, no se actualiza. Null si no es una aplicación de la Mac. */
function enAplicaciones(sistema: Sistema): boolean | null {
  const suya = paqueteDe(sistema);
  if (suya === null) return null;
  return [APLICACIONES, join(sistema.casa, 'Applications')].includes(dirname(suya));
}

export function crearMedir(piezas: PiezasDeMedir) {
  const { sistema, linux, interprete, anotar, deOtros, correr = correrCorto } = piezas;
  const { plataforma, casa, recursos, instalada } = sistema;
  const esWindows = plataforma === 'win32';

  async function archivosQueFaltan(): Promise<string[] | null> {
    if (!esWindows) return [];
    const raices = { windows: join(recursos, 'windows'), plugin: join(recursos, 'plugin') };
    const lista = instalada ? await leerLista(recursos) : null;
    const faltan = await faltantes(raices, lista, plataforma).catch(() => null);
    if (faltan && faltan.length > 0) {
      const otros = faltan.length > 5 ? `, y ${faltan.length - 5} más` : '';
      anotar(`compu: faltan archivos de Varemo (${faltan.slice(0, 5).join(', ')}${otros})`);
    }
    return faltan;
  }

  /** `sonda`, lo que contestó Windows, es para el diagnóstico: a la página no llega. */
  return async (): Promise<LaRevision & { sonda: WindowsProbe | null }> => {
    const activo = linux.activo();
    const linuxListo = !activo || (!deOtros.preparandoLinux?.() && (await linux.revisar()));
    // Con Linux listo y memoria de sobra no se le pregunta nada a Windows.
    const pocaMemoria = Math.round(sistema.memoria / GB) < MEMORIA_MINIMA;
    const conWindows = esWindows && (!linuxListo || pocaMemoria);
    const [libre, version, sonda, wsl, python, archivos] = await Promise.all([
      espacioLibre(casa),
      (piezas.version ?? (() => versionDelSistema(plataforma, correr)))(),
      conWindows ? sondaWindows(sistema) : null,
      conWindows &&
        !linuxListo &&
        correr(linux.exe(), ['--version'], 20 * SEGUNDO).then(({ codigo }) => codigo === 0),
      esWindows ? undefined : sondaPython(interprete, correr),
      archivosQueFaltan(),
    ]);
    const faltanArchivos = archivos !== null && archivos.length > 0;
    const medido: LoMedido = {
      plataforma,
      memoria: sistema.memoria,
      libre,
      version,
      linuxListo,
      sonda,
      dias: diasEncendida(),
      ...(python !== undefined && { python }),
      enAplicaciones: enAplicaciones(sistema),
      archivos,
      antivirus:
        piezas.antivirus() ??
        ((faltanArchivos && !sonda?.antivirus && (await sondaAntivirus(sistema))) || []),
      paquetes: (await deOtros.faltaPaquetes?.(python ?? null).catch(() => null)) ?? null,
      pausa: piezas.enPausa(),
    };
    return {
      ...revisar(medido),
      linux: { activo, listo: linuxListo, wsl: conWindows ? linuxListo || wsl : null },
      ...(python !== undefined && { python }),
      sonda,
    };
  };
}
