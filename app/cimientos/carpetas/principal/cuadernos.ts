// Los cuadernos: lo que la aplicación va anotando en la carpeta de una auditoría (su chat, lo que espera
// en él, sus pláticas). Se leen y se cambian aquí, de un solo paso; detrás se escriben por la puerta, en
// su orden. Lo que no se pudo escribir se queda y se intenta otra vez.
import { basename, dirname, join } from 'node:path';
import { setTimeout as dormir } from 'node:timers/promises';
import { type FallaDeCarpeta, Falta, NoContesta, puerta } from './puerta.ts';

interface Cuaderno {
  texto: string;
  /** Es todo lo que hay en el archivo, no sólo lo último. */
  completo: boolean;
}

interface Cambio {
  ruta: string;
  /** Los renglones que agrega; null es que reemplaza todo el archivo. */
  agrega: unknown[] | null;
  escribir(ruta: string): Promise<void>;
}

interface Fila {
  cambios: Cambio[];
  escribiendo: boolean;
  falla: FallaDeCarpeta | null;
  esperan: ((seGuardo: boolean) => void)[];
}

const OTRA_VEZ = 5000;

/** Null es que el archivo no está. */
const cuadernos = new Map<string, Cuaderno | null>();
/** Cuántas veces se ha cambiado cada uno. */
const toques = new Map<string, number>();
/** Lo que falta de escribir, por carpeta: el orden entre dos archivos de la misma también cuenta. */
const filas = new Map<string, Fila>();
let reloj: NodeJS.Timeout | null = null;

async function escribir(carpeta: string, fila: Fila): Promise<void> {
  if (fila.escribiendo) return;
  fila.escribiendo = true;
  let falla: FallaDeCarpeta | null = null;
  while (fila.cambios.length > 0 && !falla)
    try {
      const [uno] = fila.cambios;
      await uno!.escribir(uno!.ruta);
      fila.cambios.shift();
    } catch (error) {
      falla = error as FallaDeCarpeta;
    }
  fila.escribiendo = false;
  fila.falla = falla;
  if (falla) reloj ??= setInterval(reintentar, OTRA_VEZ).unref();
  else filas.delete(carpeta);
  for (const contestar of fila.esperan.splice(0)) contestar(!falla);
}

function reintentar(): void {
  const fallaron = [...filas].filter(([, fila]) => fila.falla);
  for (const [carpeta, fila] of fallaron) void escribir(carpeta, fila);
  if (fallaron.length > 0 || !reloj) return;
  clearInterval(reloj);
  reloj = null;
}
puerta.alCambiar(reintentar);

function anotar(cambio: Cambio): void {
  toques.set(cambio.ruta, (toques.get(cambio.ruta) ?? 0) + 1);
  const carpeta = dirname(cambio.ruta);
  const fila = filas.get(carpeta) ?? {
    cambios: [],
    escribiendo: false,
    falla: null,
    esperan: [],
  };
  filas.set(carpeta, fila);
  const empezo = fila.escribiendo && fila.cambios.length === 1;
  const ultimo = empezo ? null : fila.cambios.at(-1);
  // Lo del mismo archivo que sigue esperando se escribe de una vez.
  const junto = ultimo?.ruta === cambio.ruta && !ultimo.agrega === !cambio.agrega;
  if (junto && cambio.agrega) ultimo.agrega!.push(...cambio.agrega);
  else {
    if (junto) fila.cambios.pop();
    fila.cambios.push(cambio);
  }
  void escribir(carpeta, fila);
}

/**
 * La auditoría cambió de carpeta: lo que en la de antes no se pudo escribir se escribe en la de hoy; todos sus cuadernos van
 * sueltos en `_control`. Si uno de ésta ya se había traído, lo suyo es más nuevo que el de antes entero.
 */
export function mudar(deAntes: string, hoy: string): void {
  const suya = join(deAntes, '_control');
  const faltan = filas.get(suya)?.cambios.splice(0) ?? [];
  filas.delete(suya);
  for (const uno of faltan) {
    const ruta = join(hoy, '_control', basename(uno.ruta));
    if (uno.agrega || !cuadernos.has(ruta)) anotar({ ...uno, ruta });
  }
}

/** Ahora mismo se está escribiendo algo en esa carpeta. */
export const escribiendo = (carpeta: string): boolean => filas.get(carpeta)?.escribiendo ?? false;

/** Lo anotado hasta ahora en esa carpeta ya está en el disco; false es que no se ha podido. */
export function asentado(carpeta: string): Promise<boolean> {
  const fila = filas.get(carpeta);
  if (!fila) return Promise.resolve(true);
  if (!fila.escribiendo) return Promise.resolve(false);
  return new Promise(contestar => fila.esperan.push(contestar));
}

/** Un disco que despierta o un antivirus no dejan leer un archivo por un momento, y no por eso está dañado. */
const ESPERAS = [100, 300, 900];

async function leerAunqueTarde(ruta: string, bytes: number): Promise<Cuaderno | null> {
  for (const espera of ESPERAS)
    try {
      return await puerta.leerFinal(ruta, bytes);
    } catch (error) {
      // Sin su carpeta no hay nada que esperar, y una carpeta en su lugar nunca se va a leer.
      const { code } = error as FallaDeCarpeta;
      if (error instanceof Falta || error instanceof NoContesta || code === 'EISDIR') throw error;
      await dormir(espera);
    }
  return puerta.leerFinal(ruta, bytes);
}

/** Trae un cuaderno de su carpeta, o sólo lo último que tenga: antes de esto no se puede leer. */
export async function traer(ruta: string, bytes = Number.MAX_SAFE_INTEGER): Promise<void> {
  const conocido = cuadernos.has(ruta);
  const carpeta = dirname(ruta);
  let alDia = await asentado(carpeta);
  // Quien esperaba lo mismo pudo anotar algo más: leer ahora traería el archivo sin ello.
  while (alDia && filas.has(carpeta)) alDia = await asentado(carpeta);
  // Lo que falta de escribir sólo está aquí.
  if (conocido && !alDia && filas.get(carpeta)?.cambios.some(uno => uno.ruta === ruta)) return;
  const van = toques.get(ruta);
  try {
    const leido = await (conocido ? puerta.leerFinal : leerAunqueTarde)(ruta, bytes);
    if (toques.get(ruta) === van) cuadernos.set(ruta, leido);
    // Se anotó algo mientras llegaba.
    else if (!conocido) await traer(ruta, bytes);
  } catch (error) {
    if (!conocido) throw error;
  }
}

/** No se pudo leer, y de todos modos se sigue: lo que se agregue va después de lo que tenga. */
export function seguirSin(ruta: string): void {
  if (!cuadernos.has(ruta)) cuadernos.set(ruta, null);
}

/** Ya se trajo alguna vez: lo que se cambie de aquí en adelante está aquí. */
export const conocido = (ruta: string): boolean => cuadernos.has(ruta);

export function leer(ruta: string): Cuaderno | null {
  const cuaderno = cuadernos.get(ruta);
  if (cuaderno === undefined) throw new Error('Ese cuaderno no se ha traído de su carpeta.');
  return cuaderno;
}

export function leerJson(ruta: string): unknown {
  try {
    return JSON.parse(leer(ruta)?.texto ?? 'null');
  } catch {
    return null;
  }
}

/**
 * Como `traer`, de uno que guarda una lista en JSON. Uno dañado, o que no se deja leer, se aparta antes de que
 * se escriba otro en su lugar, y se sigue sin él; contesta si lo estaba.
 */
export async function traerLista(ruta: string): Promise<boolean> {
  try {
    await traer(ruta);
  } catch (error) {
    if (error instanceof Falta || error instanceof NoContesta) throw error;
    // Si tampoco se deja apartar, puede estar sano: con otro encima se perdería.
    await puerta.apartar(ruta);
    cuadernos.set(ruta, null);
    return true;
  }
  if (!leer(ruta)?.texto.trim() || Array.isArray(leerJson(ruta))) return false;
  cuadernos.set(ruta, null);
  // Si no se puede apartar, lo que se escriba no se guarda, y eso se dice.
  await puerta.apartar(ruta).catch(() => {});
  return true;
}

export function poner(ruta: string, texto: string, como?: { modo?: number }): void {
  cuadernos.set(ruta, { texto, completo: true });
  anotar({ ruta, agrega: null, escribir: donde => puerta.escribir(donde, texto, como) });
}

export function agregar(ruta: string, valores: readonly unknown[]): void {
  if (cuadernos.has(ruta)) {
    const { texto, completo } = leer(ruta) ?? { texto: '', completo: true };
    const antes = texto === '' || texto.endsWith('\n') ? texto : `${texto}\n`;
    const nuevos = valores.map(valor => `${JSON.stringify(valor)}\n`).join('');
    cuadernos.set(ruta, { texto: antes + nuevos, completo });
  }
  const agrega = [...valores];
  anotar({ ruta, agrega, escribir: donde => puerta.agregar(donde, agrega) });
}

export function quitar(ruta: string): void {
  if (cuadernos.get(ruta) === null) return;
  cuadernos.set(ruta, null);
  anotar({ ruta, agrega: null, escribir: puerta.quitar });
}

/** Lo que no se ha podido escribir: en qué carpeta y por qué. */
export const sinGuardar = (): { carpeta: string; porque: string }[] =>
  [...filas].flatMap(([carpeta, { falla }]) => (falla ? [{ carpeta, porque: falla.message }] : []));

/** Al salir: un último intento con todo. */
export async function acabar(): Promise<void> {
  await Promise.all([...filas].map(([carpeta, fila]) => escribir(carpeta, fila)));
  await Promise.all([...filas.keys()].map(asentado));
}
