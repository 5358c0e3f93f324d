// Las copias cortas: se piden, se reconocen cuando ya están hechas y se borran al cerrar.
import type { Stats } from 'node:fs';
import { chmod, lstat, mkdir, readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { mover } from '../../nucleo/principal/archivos.ts';
import { lugarParaElNombre, nombreDeCopia, SIN_DATOS_MS, TOPE } from './largas.ts';
import { enTurno, guardarLista, intacta, type Lista, leerLista, textoDe } from './lista.ts';
import { falla, trabadas, traer } from './traer.ts';

const UN_DIA = 24 * 60 * 60_000;
const SOLO_LECTURA = 0o444;
const PARCIAL = /^\d+-[a-z\d]+-\d+\.parcial$/;

const enCamino = new Map<string, Promise<string>>();
let avisar: ((cuantas: number) => void) | null = null;
let parciales = 0;

/** A quién contarle cuántas copias se están preparando; cualquier otra cosa quita al de antes. */
export function alPreparar(f: unknown): void {
  avisar = typeof f === 'function' ? (f as (cuantas: number) => void) : null;
}

function contar() {
  try {
    avisar?.(enCamino.size);
  } catch {
    // Quien escucha no detiene una copia.
  }
}

/** Lo que podría no regresar nunca: lecturas cortadas y copias que siguen en camino. */
export const pendientes = () => trabadas() + enCamino.size;

const alGuardar = (error: unknown) => {
  throw Object.assign(error as Error, { alGuardar: true });
};

/** Una copia ya hecha del mismo archivo sin cambios: se reconoce sin leer ninguno de los dos. */
async function reconocer(origen: string, suyo: Stats, carpeta: string): Promise<string | null> {
  const lista = await leerLista(carpeta);
  for (const [nombre, copia] of lista) {
    if (copia.de !== origen || copia.deTam !== suyo.size || copia.deFecha !== suyo.mtimeMs)
      continue;
    const ruta = join(carpeta, nombre);
    try {
      if (!intacta(copia, await lstat(ruta))) continue;
      await chmod(ruta, SOLO_LECTURA);
      copia.usada = Date.now();
      await guardarLista(carpeta, lista);
      return ruta;
    } catch {
      // Ésa ya no sirve; tal vez haya otra.
    }
  }
  return null;
}

async function nombrar(
  parcial: string,
  origen: string,
  suyo: Stats,
  carpeta: string,
  largo: (numero: number) => number,
): Promise<string> {
  const lista = await leerLista(carpeta);
  const ocupados = new Set(
    (await readdir(carpeta)).map(nombre => nombre.normalize('NFC').toLowerCase()),
  );
  let numero = 1;
  let nombre = nombreDeCopia(origen, numero, largo(numero));
  while (ocupados.has(nombre.normalize('NFC').toLowerCase())) {
    numero++;
    nombre = nombreDeCopia(origen, numero, largo(numero));
  }
  const { size: tam, mtimeMs: fecha } = await stat(parcial);
  // Primero se apunta: si algo se corta a la mitad, no queda una copia que nadie borre.
  lista.set(nombre.normalize('NFC'), {
    tam,
    fecha,
    de: origen,
    deTam: suyo.size,
    deFecha: suyo.mtimeMs,
    usada: Date.now(),
  });
  await guardarLista(carpeta, lista);
  const ruta = join(carpeta, nombre);
  await mover(parcial, ruta);
  await chmod(ruta, SOLO_LECTURA);
  return ruta;
}

async function hacerCopia(
  origen: string,
  carpeta: string,
  tope: number,
  sinDatos: number,
): Promise<string> {
  const largo = lugarParaElNombre(origen, carpeta, tope);
  if (!largo)
    throw falla('La carpeta de las copias tiene una ruta muy larga.', { alGuardar: true });
  const suyo = await stat(origen);
  await mkdir(carpeta, { recursive: true }).catch(alGuardar);
  if (suyo.isFile()) {
    const hecha = await enTurno(() => reconocer(origen, suyo, carpeta).catch(alGuardar));
    if (hecha) return hecha;
  }
  const parcial = join(carpeta, `${process.pid}-${Date.now().toString(36)}-${++parciales}.parcial`);
  try {
    await traer(origen, parcial, suyo.blocks ?? 0, sinDatos);
    if (suyo.isFile() && (await stat(parcial)).size !== suyo.size)
      throw new Error('El archivo cambió mientras se copiaba.');
    return await enTurno(() => nombrar(parcial, origen, suyo, carpeta, largo).catch(alGuardar));
  } catch (error) {
    await rm(parcial, { force: true }).catch(() => {});
    throw error;
  }
}

/** La ruta de una copia corta de `origen`. Dos que la piden a la vez esperan la misma. */
export function copiaCorta(
  origen: string,
  carpeta: string,
  { tope = TOPE, sinDatos = SIN_DATOS_MS }: { tope?: number; sinDatos?: number } = {},
): Promise<string> {
  const llave = `${carpeta}\n${origen}`;
  let copia = enCamino.get(llave);
  if (!copia) {
    copia = hacerCopia(origen, carpeta, tope, sinDatos).finally(() => {
      enCamino.delete(llave);
      contar();
    });
    enCamino.set(llave, copia);
  }
  contar();
  return copia;
}

async function borrar(ruta: string, esParcial: boolean): Promise<boolean> {
  await chmod(ruta, 0o600);
  try {
    await rm(ruta);
    return true;
  } catch {
    // Está abierta en su programa: se queda para la próxima.
    if (!esParcial) await chmod(ruta, SOLO_LECTURA);
    return false;
  }
}

async function limpiar(carpeta: string, todas: boolean, ahora: number): Promise<number> {
  const nombres = await readdir(carpeta).catch(() => null);
  const lista: Lista | null = await leerLista(carpeta).catch(() => null);
  if (!nombres || !lista) return 0;
  const antes = textoDe(lista);
  let borradas = 0;
  for (const nombre of nombres) {
    const llave = nombre.normalize('NFC');
    const ruta = join(carpeta, nombre);
    try {
      const datos = await lstat(ruta);
      const copia = lista.get(llave);
      const esParcial = !copia && PARCIAL.test(nombre) && datos.isFile();
      if (!esParcial && !intacta(copia, datos)) {
        lista.delete(llave);
        continue;
      }
      const usada = copia?.usada ?? datos.mtimeMs;
      if (!todas && ahora - usada <= UN_DIA) continue;
      if (!(await borrar(ruta, esParcial))) continue;
      lista.delete(llave);
      borradas++;
    } catch {
      // Lo que falle con una no detiene a las demás.
    }
  }
  const siguen = new Set(nombres.map(nombre => nombre.normalize('NFC')));
  for (const nombre of lista.keys()) if (!siguen.has(nombre)) lista.delete(nombre);
  // Si no se guarda, la próxima limpieza la pone al día.
  if (textoDe(lista) !== antes) await guardarLista(carpeta, lista).catch(() => {});
  return borradas;
}

/** Borra las copias que ya no se usan, o todas. Contesta cuántas borró. */
export function borrarCopias(carpeta: string, todas: boolean, ahora = Date.now()): Promise<number> {
  return enTurno(() => limpiar(carpeta, todas, ahora));
}
