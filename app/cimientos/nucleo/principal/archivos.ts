// Leer y escribir archivos chicos sin dejar nunca uno a medias.
import { randomBytes } from 'node:crypto';
import { mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as dormir } from 'node:timers/promises';

/** Windows no deja mover, ni a veces leer, lo que un antivirus, el indizador o OneDrive están leyendo: lo sueltan en un momento. */
const RETENIDO: readonly unknown[] = ['EPERM', 'EBUSY', 'EACCES'];
const ESPERAS = [20, 40, 80, 160, 320, 640, 1280];
const seSuelta = (error: unknown) => RETENIDO.includes((error as NodeJS.ErrnoException).code);

async function insistir<T>(hacer: () => Promise<T>, esperas: readonly number[]): Promise<T> {
  for (const espera of esperas) {
    try {
      return await hacer();
    } catch (error) {
      if (!seSuelta(error)) throw error;
    }
    await dormir(espera);
  }
  return hacer();
}

/** Pone un archivo en su lugar, aunque alguien lo esté leyendo. */
export const mover = (de: string, a: string, renombrar = rename): Promise<void> =>
  insistir(() => renombrar(de, a), ESPERAS);

/** El texto de un archivo chico, aunque alguien lo tenga un momento. */
export const leerTexto = (ruta: string): Promise<string> =>
  insistir(() => readFile(ruta, 'utf8'), ESPERAS.slice(0, 5));

/** Como `insistir`, sin detener a la aplicación más de un instante. */
function insistirYa<T>(hacer: () => T): T {
  for (const espera of ESPERAS.slice(0, 3)) {
    try {
      return hacer();
    } catch (error) {
      if (!seSuelta(error)) throw error;
    }
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, espera);
  }
  return hacer();
}
const moverYa = (de: string, a: string): void => insistirYa(() => renameSync(de, a));

const provisional = (ruta: string) => `${ruta}.${randomBytes(4).toString('hex')}.tmp`;

export interface Opciones {
  /** Los permisos del archivo (0o600 para lo que sólo lee su dueño). */
  modo?: number;
}

/** Escribe el archivo completo bajo un nombre provisional y lo pone en su lugar. */
export async function escribirEntero(
  ruta: string,
  contenido: string | Uint8Array,
  { modo }: Opciones = {},
): Promise<void> {
  const antes = provisional(ruta);
  await mkdir(dirname(ruta), { recursive: true });
  try {
    await writeFile(antes, contenido, { mode: modo, flush: true });
    await mover(antes, ruta);
  } catch (error) {
    await rm(antes, { force: true });
    throw error;
  }
}

/** Lo mismo, de un solo paso: para estado chico que no puede cruzarse con otra petición. */
export function escribirEnteroYa(
  ruta: string,
  contenido: string | Uint8Array,
  { modo }: Opciones = {},
): void {
  const antes = provisional(ruta);
  mkdirSync(dirname(ruta), { recursive: true });
  try {
    writeFileSync(antes, contenido, { mode: modo, flush: true });
    moverYa(antes, ruta);
  } catch (error) {
    rmSync(antes, { force: true });
    throw error;
  }
}

/** Para lo que se vuelve a escribir después: si ahora no se puede, nadie se detiene. */
export function escribirSiSePuede(ruta: string, contenido: string, opciones?: Opciones): void {
  try {
    escribirEnteroYa(ruta, contenido, opciones);
  } catch {}
}

export function quitarSiSePuede(ruta: string): void {
  try {
    rmSync(ruta, { force: true });
  } catch {}
}

/** Quita de en medio un archivo dañado: escribirle encima perdería lo que la persona tenía en él. */
export const apartarDanado = (ruta: string): void =>
  renameSync(ruta, `${ruta}.${Date.now()}.danado`);

/** De uno que está roto no hay código. */
const noSeDejo = ({ code }: NodeJS.ErrnoException) => code !== undefined && code !== 'ENOENT';

/** Así queda el que otra cuenta de la compu guardó, o el que tiene una carpeta en su lugar: esperar no sirve. */
export const nuncaSeLeera = ({ code }: NodeJS.ErrnoException): boolean =>
  code === 'EACCES' || code === 'EPERM' || code === 'EISDIR';

type AlNoLeerse = (error: NodeJS.ErrnoException) => void;

/** El JSON de un archivo, o null si falta, no se lee o está roto. `alNoLeerse`: ahí está, y no se dejó leer. */
export async function leerJson(ruta: string, alNoLeerse: AlNoLeerse = () => {}): Promise<unknown> {
  try {
    return JSON.parse(await leerTexto(ruta));
  } catch (error) {
    if (noSeDejo(error as Error)) alNoLeerse(error as Error);
    return null;
  }
}

export function leerJsonYa(ruta: string, alNoLeerse: AlNoLeerse = () => {}): unknown {
  try {
    return JSON.parse(insistirYa(() => readFileSync(ruta, 'utf8')));
  } catch (error) {
    if (noSeDejo(error as Error)) alNoLeerse(error as Error);
    return null;
  }
}

const pasajeras: string[] = [];

function quitarPasajeras(): void {
  for (const carpeta of pasajeras)
    try {
      rmSync(carpeta, { recursive: true, force: true, maxRetries: 5 });
    } catch {
      // Windows no deja quitar lo que otro programa todavía tiene abierto: no es una falla de éste.
    }
}

/** Una carpeta temporal que se va con este proceso. */
export function carpetaPasajera(): string {
  if (pasajeras.length === 0) process.on('exit', quitarPasajeras);
  pasajeras.push(mkdtempSync(join(tmpdir(), 'varemo-')));
  return pasajeras.at(-1)!;
}
