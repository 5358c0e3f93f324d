// La prueba de humo: una copia instalada dice, sin abrir ventana ni tocar nada de la persona, si sus
// piezas están en su lugar y funcionan. Lo que halla queda en un archivo.
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Linux } from '../app/cimientos/linux/principal/tipos.ts';
import { escribirEntero } from '../app/cimientos/nucleo/principal/archivos.ts';
import { aLoMas } from '../app/cimientos/nucleo/principal/plazo.ts';
import type { Sistema } from '../app/cimientos/nucleo/principal/sistema.ts';
import { PYTHON_MAYOR } from '../app/cimientos/programas/principal/python.ts';
import { ultimoJson } from '../app/cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../app/cimientos/programas/principal/tipos.ts';
import type { PythonProbe } from '../app/compu/faltas/comun/revision.ts';

const SEGUNDO = 1000;

export interface Humo {
  version: string;
  empaquetada: boolean;
  plataforma: string;
  arquitectura: string;
  cuando: string;
  plugin: string | null;
  actualizador: string | null;
  completa?: boolean;
  linux?: boolean;
  archivos?: { en_lista: number | null; faltan: string[] | null };
  paquetes_linux?: boolean | null;
  paquetes_faltan?: string[];
  programas: boolean;
  programas_salida?: string;
  python?: PythonProbe | null;
  paquetes?: boolean;
  claude: string | null;
}

export interface Piezas {
  version: string;
  sistema: Pick<Sistema, 'plataforma' | 'instalada' | 'recursos'>;
  linux: Pick<Linux, 'activo' | 'revisar'>;
  programa: CorrerPrograma;
  /** La versión del asistente, o null si no está. */
  claude(): Promise<string | null>;
  /** Si están todos los archivos de su paquete; null si no se instaló de uno. */
  completa?(): boolean | null;
  /** Sólo en Windows: los archivos que faltan de la instalación. */
  archivos?(): Promise<NonNullable<Humo['archivos']>>;
  /** Sólo en Windows: pone al día los paquetes de Python; contesta los que falten, o null si no se supo. */
  paquetesLinux?(): Promise<string[] | null>;
  /** Sólo en la Mac: el Python de los programas, y si trae todos sus paquetes. */
  python?(): Promise<{ python: PythonProbe; paquetes: boolean } | null>;
}

/** Lo que conteste a tiempo; lo que falle o tarde de más es null. */
async function aTiempo<T>(segundos: number, pedir: () => Promise<T>): Promise<T | null> {
  try {
    return await aLoMas(segundos * SEGUNDO, pedir());
  } catch {
    return null;
  }
}

const leer = (ruta: string) => readFile(ruta, 'utf8').catch(() => null);

async function versionDelPlugin(recursos: string): Promise<string | null> {
  const texto = await leer(join(recursos, 'plugin', '.claude-plugin', 'plugin.json'));
  try {
    const { version } = JSON.parse(texto ?? '');
    return typeof version === 'string' && version ? version : null;
  } catch {
    return null;
  }
}

export function direccionDelActualizador(texto: string | null): string | null {
  if (texto === null) return null;
  if (!/provider:[ \t]*"?generic/.test(texto)) return 'otro proveedor';
  return /url:[ \t]*"?([^"\r\n]+)/.exec(texto)?.[1]?.trim() || 'sin dirección';
}

async function probarProgramas({
  programa,
  version,
}: Piezas): Promise<Pick<Humo, 'programas' | 'programas_salida'>> {
  const entrada = JSON.stringify({ origen: 'comentario', datos: { varemo: version } });
  const hecho = await aTiempo(180, () =>
    programa('comentarios.py', ['diagnostico', '--desde', '-', '--json'], { entrada }),
  );
  const salida = hecho?.salida.trim() ?? '';
  const respuesta = ultimoJson(salida) as { ok?: unknown } | null;
  if (respuesta?.ok === true) return { programas: true };
  return { programas: false, programas_salida: salida.slice(-600) || 'no contestó en 3 minutos' };
}

/** Lo que no está bien, por el nombre de su dato; ninguno es que la copia sirve. */
export function loQueFalla(humo: Humo): (keyof Humo)[] {
  const { plataforma, archivos, python } = humo;
  const enWindows = plataforma === 'win32';
  const enMac = plataforma === 'darwin';
  const completos =
    archivos?.faltan?.length === 0 && (!humo.empaquetada || (archivos.en_lista ?? 0) > 0);
  const pythonSirve =
    python?.adentro &&
    'version' in python &&
    python.version.startsWith(`${PYTHON_MAYOR}.`) &&
    python.certificados !== null;
  const mal: [keyof Humo, boolean][] = [
    ['plugin', humo.plugin !== humo.version],
    ['actualizador', !humo.actualizador],
    ['completa', humo.completa === false],
    ['programas', !humo.programas],
    ['claude', !humo.claude],
    ['linux', enWindows && humo.linux !== true],
    ['paquetes_linux', humo.paquetes_linux === false],
    ['archivos', enWindows && !completos],
    ['python', enMac && !pythonSirve],
    ['paquetes', enMac && !humo.paquetes],
  ];
  return mal.filter(([, esta]) => esta).map(([dato]) => dato);
}

async function enWindows(piezas: Piezas): Promise<Partial<Humo>> {
  const { linux, archivos, paquetesLinux } = piezas;
  const conLinux = linux.activo();
  const listo = conLinux && ((await aTiempo(120, () => linux.revisar())) ?? false);
  const hallados = (archivos && (await aTiempo(60, archivos))) ?? { en_lista: null, faltan: null };
  const faltan = listo && paquetesLinux ? await aTiempo(300, paquetesLinux) : null;
  return {
    ...(conLinux && { linux: listo }),
    archivos: hallados,
    ...(listo && { paquetes_linux: faltan && faltan.length === 0 }),
    ...(faltan?.length && { paquetes_faltan: faltan }),
  };
}

export async function probar(piezas: Piezas): Promise<Humo & { ok: boolean }> {
  const { version, sistema } = piezas;
  const { plataforma, recursos } = sistema;
  const completa = piezas.completa?.() ?? null;
  const humo: Humo = {
    version,
    empaquetada: sistema.instalada,
    plataforma,
    arquitectura: process.arch,
    cuando: new Date().toISOString(),
    plugin: await versionDelPlugin(recursos),
    actualizador: direccionDelActualizador(await leer(join(recursos, 'app-update.yml'))),
    ...(completa !== null && { completa }),
    ...(plataforma === 'win32' && (await enWindows(piezas))),
    ...(await probarProgramas(piezas)),
    claude: null,
  };
  if (plataforma === 'darwin') {
    const sonda = piezas.python && (await aTiempo(120, piezas.python));
    humo.python = sonda?.python ?? null;
    humo.paquetes = sonda?.paquetes ?? false;
  }
  // Se vuelve a poner: va al final del archivo.
  const { claude: _, ...resto } = humo;
  const claude = (await aTiempo(60, piezas.claude))?.replace(/ \(Claude Code\)$/, '') || null;
  const completo = { ...resto, claude };
  return { ...completo, ok: loQueFalla(completo).length === 0 };
}

/**
 * Hace la prueba y la deja en el archivo. Nunca falla: lo que pase va escrito ahí, también que a la copia le
 * falte un pedazo de lo que se prueba.
 */
export async function humear(archivo: string, juntar: () => Promise<Piezas>): Promise<void> {
  // El de una corrida anterior no habla por ésta, y quien lo espera nunca lee medio.
  const dejar = (humo: object) => escribirEntero(archivo, JSON.stringify(humo, null, 1));
  try {
    await rm(archivo, { force: true });
    await dejar(await probar(await juntar()));
  } catch (error) {
    const falla = { ok: false, error: error instanceof Error ? error.message : String(error) };
    await dejar(falla).catch(() => {});
  }
}
