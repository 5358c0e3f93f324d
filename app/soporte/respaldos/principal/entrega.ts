// Pone en su lugar un respaldo que se armó en la carpeta temporal. En Windows los programas corren en Linux, y
// desde ahí el sistema puede negarles una carpeta de OneDrive.
import { access, copyFile, mkdir, readdir, rename, rm, unlink, writeFile } from 'node:fs/promises';
import { basename, dirname, join, relative, resolve, sep } from 'node:path';
import { mover } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { BackupDelivery } from '../comun/registros.ts';

export const CARPETA = 'Varemo (respaldos)';
/** Nada más se mueve ni se borra. */
export const BORRABLE = /^(?:piezas\/[0-9a-f]{2}\/[0-9a-f]{32}|instantaneas\/\d{8}-\d{6})\.vrm$/;
/** Lo mismo a medio escribir, de un respaldo que se cortó. */
const A_MEDIAS = /\.(?:\d+-\d+\.tmp|parcial)$/;
/** Windows no lo dejó, o es otro disco: copiarlo quizá sí se pueda. */
const SE_COPIA = new Set(['EXDEV', 'EPERM', 'EACCES', 'EBUSY']);

export const LLENO: ReadonlySet<string> = new Set(['ENOSPC', 'EDQUOT']);

export type Entregado =
  | { ok: true; pasados: number; borrados: number }
  | { ok: false; codigo: string; paso: 'al leer' | 'al crear' | 'al pasar' };

const codigoDe = (error: unknown): string =>
  String((error as NodeJS.ErrnoException | null)?.code ?? '')
    .replace(/\W/g, '')
    .slice(0, 24) || 'ERROR';

const esInstantanea = (ruta: string) => ruta.startsWith('instantaneas/');
const hay = (ruta: string) =>
  access(ruta).then(
    () => true,
    () => false,
  );

/** Una carpeta de Linux (`/home/…`) caería en el disco de Windows, y se contaría como buena. */
export function paraWindows(
  entrega: BackupDelivery,
  aWindows: (ruta: string) => string,
): BackupDelivery {
  const alcanzable = (ruta: string) => (ruta?.startsWith?.('/') ? aWindows(ruta) : ruta);
  return { ...entrega, de: alcanzable(entrega.de), a: alcanzable(entrega.a) };
}

export function entregaRara({ de, a }: BackupDelivery, raiz?: string): boolean {
  if (![de, a].every(ruta => typeof ruta === 'string' && ruta !== '')) return true;
  const pareja = (ruta: string) => resolve(ruta).toLowerCase();
  if (raiz !== undefined && !pareja(de).startsWith(pareja(raiz) + sep)) return true;
  return basename(dirname(dirname(resolve(a)))) !== CARPETA;
}

/** Las piezas antes que las instantáneas: cortado a la mitad, ninguna nombra una pieza que no está. */
export async function archivosDe(carpeta: string): Promise<string[]> {
  const hallados = await readdir(carpeta, { recursive: true, withFileTypes: true });
  return hallados
    .filter(uno => uno.isFile())
    .map(uno => relative(carpeta, join(uno.parentPath, uno.name)).replaceAll(sep, '/'))
    .filter(ruta => BORRABLE.test(ruta))
    .sort((una, otra) => {
      const orden = Number(esInstantanea(una)) - Number(esInstantanea(otra));
      return orden || (una < otra ? -1 : 1);
    });
}

/** Entero o no está. Contesta si lo puso: el que ya estaba se queda. */
export async function pasar(de: string, a: string, reemplaza: boolean): Promise<boolean> {
  if (!reemplaza && (await hay(a))) return false;
  await mkdir(dirname(a), { recursive: true });
  try {
    await rename(de, a);
  } catch (error) {
    if (!SE_COPIA.has(codigoDe(error))) throw error;
    const parcial = `${a}.parcial`;
    try {
      await copyFile(de, parcial);
      await mover(parcial, a);
    } catch (falla) {
      await unlink(parcial).catch(() => {});
      throw falla;
    }
  }
  return true;
}

/** Una instantánea que no se deja borrar todavía usa sus piezas: ésas se piden en el siguiente respaldo. */
async function podar(a: string, sobran: readonly string[]): Promise<number> {
  const suyas = sobran.filter(ruta => BORRABLE.test(ruta.replace(A_MEDIAS, '')));
  const quitar = async (rutas: readonly string[]) => {
    let quitadas = 0;
    for (const ruta of rutas)
      quitadas += await rm(join(a, ruta), { force: true }).then(
        () => 1,
        () => 0,
      );
    return quitadas;
  };
  const instantaneas = suyas.filter(esInstantanea);
  const quitadas = await quitar(instantaneas);
  if (quitadas < instantaneas.length) return quitadas;
  return quitadas + (await quitar(suyas.filter(ruta => !esInstantanea(ruta))));
}

export async function entregar(
  entrega: BackupDelivery,
  { raiz }: { raiz?: string } = {},
): Promise<Entregado> {
  if (entregaRara(entrega, raiz)) return { ok: false, codigo: 'RUTAS', paso: 'al leer' };
  const { de, a, borrar = [], leeme = '' } = entrega;
  let paso: 'al leer' | 'al crear' | 'al pasar' = 'al leer';
  const puestos: string[] = [];
  try {
    const archivos = await archivosDe(de);
    paso = 'al crear';
    await mkdir(a, { recursive: true });
    const nota = join(dirname(dirname(a)), 'LEEME.txt');
    if (leeme && !(await hay(nota))) await writeFile(nota, leeme);
    paso = 'al pasar';
    for (const ruta of archivos)
      if (await pasar(join(de, ruta), join(a, ruta), esInstantanea(ruta))) puestos.push(ruta);
    const borrados = await podar(a, borrar);
    return { ok: true, pasados: archivos.length, borrados };
  } catch (error) {
    const codigo = codigoDe(error);
    // Lleno, se le regresa su lugar al disco.
    if (LLENO.has(codigo))
      for (const ruta of puestos) await rm(join(a, ruta), { force: true }).catch(() => {});
    return { ok: false, codigo, paso };
  } finally {
    // Lo que no llegó se arma otra vez: de cada auditoría que no se pueda, ocuparía la compu una copia entera.
    await rm(de, { recursive: true, force: true }).catch(() => {});
  }
}
