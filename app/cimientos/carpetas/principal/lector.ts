// Un lector: el proceso que toca las carpetas en lugar de la aplicación. Hace una cosa a la vez y sin
// soltar el hilo, que es lo más barato; si una carpeta no contesta se queda detenido, y la aplicación
// lo termina.
import { createHash } from 'node:crypto';
import {
  closeSync,
  existsSync,
  fstatSync,
  lstatSync,
  mkdirSync,
  opendirSync,
  openSync,
  readdirSync,
  readlinkSync,
  readSync,
  realpathSync,
  renameSync,
  rmSync,
  type Stats,
  statSync,
  writeSync,
} from 'node:fs';
import { dirname, join, parse, sep } from 'node:path';
import { escribirEnteroYa } from '../../nucleo/principal/archivos.ts';
import { agregarYa } from '../../nucleo/principal/jsonl.ts';
import { SIN_CARPETA } from './fallas.ts';
import { crearDesempacar, empacar, type Trama } from './tramas.ts';

const TROZO = 2 ** 20;
/** Cada cuánto avisa que sigue, cuando algo tarda pero avanza. */
const SENAL = 500;

/** Una carpeta, y la huella de su última lista: si sigue igual no viaja otra vez. */
export interface ListaConocida {
  ruta: string;
  huella: string | undefined;
}

export type Pedido =
  | { que: 'leer'; ruta: string; ultimos?: number }
  | { que: 'leerVarios'; ruta: string; rutas: readonly string[] }
  | { que: 'datos'; ruta: string; rutas: readonly string[] }
  | { que: 'lugar'; ruta: string }
  | { que: 'listar'; ruta: string; listas: readonly ListaConocida[] }
  | {
      que: 'repasar';
      ruta: string;
      rutas: readonly string[];
      listas: readonly ListaConocida[];
      huella: string | undefined;
    }
  | { que: 'escribir'; ruta: string; modo: number | undefined }
  | { que: 'agregar'; ruta: string }
  | { que: 'quitar'; ruta: string }
  | { que: 'crear'; ruta: string }
  | { que: 'vacia'; ruta: string }
  | { que: 'apartar'; ruta: string }
  | { que: 'huella'; ruta: string; espera: number | undefined }
  | { que: 'copiar'; ruta: string; origen: string; nombre: string };

type Respuesta = [encabezado: object, cuerpo?: Uint8Array];

function mandar(...respuesta: Respuesta): void {
  const todo = empacar(...respuesta);
  for (let van = 0; van < todo.length; ) van += writeSync(1, todo, van);
}

let ultima = 0;
function avanza(): void {
  if (Math.abs(Date.now() - ultima) < SENAL) return;
  ultima = Date.now();
  mandar({ sigue: true });
}

const datosDe = ({ size, mtimeMs, mode }: Stats) => ({
  bytes: size,
  cambio: mtimeMs,
  carpeta: (mode & 0o170000) === 0o040000,
});

/** La carpeta de trabajo de la auditoría de la que es ese archivo. */
const trabajoDe = (ruta: string) => /^(.+?)[\\/]_control(?:[\\/]|$)/.exec(ruta)?.[1];

const carpetaPareja = (ruta: string) => dirname(ruta).normalize('NFC').toLowerCase();

/**
 * El asistente escribe en `_control`, y esto alcanza lo que él no: ahí ninguna liga lleva a otro lugar. `abierto` es el
 * archivo que ya se abrió: aunque la liga cambie mientras, es el que se lee.
 */
function sinLigas(ruta: string, abierto?: number): void {
  const trabajo = trabajoDe(ruta);
  if (!trabajo || process.platform === 'win32') return;
  let hay = ruta;
  while (hay !== trabajo && !lstatSync(hay, { throwIfNoEntry: false })) hay = dirname(hay);
  const lugar =
    abierto !== undefined && process.platform === 'linux'
      ? readlinkSync(`/proc/self/fd/${abierto}`)
      : realpathSync.native(hay);
  const suyo = realpathSync.native(trabajo) + hay.slice(trabajo.length);
  if (carpetaPareja(lugar) !== carpetaPareja(suyo))
    throw Object.assign(new Error('Una liga lo lleva a otro lugar.'), { code: 'ELOOP' });
}

/**
 * Cuándo cambió cada uno. Una vuelta del panel pregunta por decenas de la misma carpeta, y cada una se resuelve una
 * vez: en su lugar está lo que no es una liga.
 */
function datosDeVarios(rutas: readonly string[]) {
  const vistas = new Set<string>();
  return rutas.map((ruta, i) => {
    if (i % 64 === 0) avanza();
    try {
      const carpeta = dirname(ruta);
      const suyos = lstatSync(ruta);
      const esLiga = suyos.isSymbolicLink();
      if (esLiga || !vistas.has(carpeta)) sinLigas(ruta);
      vistas.add(carpeta);
      return datosDe(esLiga ? statSync(ruta) : suyos);
    } catch (error) {
      return { error: codigoDe(error, ruta) };
    }
  });
}

/** Todo el archivo, o lo último que quepa. */
function leer(ruta: string, ultimos = Number.POSITIVE_INFINITY): Respuesta {
  const archivo = openSync(ruta, 'r');
  try {
    sinLigas(ruta, archivo);
    const datos = fstatSync(archivo);
    // Un aparato (`/dev/zero`) nunca acaba de leerse.
    if (datos.isCharacterDevice())
      throw Object.assign(new Error('No es un archivo.'), { code: 'EINVAL' });
    const { size } = datos;
    const desde = Math.max(0, size - ultimos);
    const trozos: Buffer[] = [];
    // Sin fiarse de lo que dice medir: puede crecer mientras se lee.
    for (let van = desde; ; ) {
      const trozo = Buffer.allocUnsafe(Math.min(TROZO, Math.max(size - van, 0) + 1));
      const leidos = readSync(archivo, trozo, 0, trozo.length, size > 0 ? van : null);
      if (leidos === 0) break;
      trozos.push(trozo.subarray(0, leidos));
      van += leidos;
      avanza();
    }
    return [{ completo: desde === 0 }, Buffer.concat(trozos)];
  } finally {
    closeSync(archivo);
  }
}

/** Lo que dice cada uno; null si no se entiende. */
const leerVarios = (rutas: readonly string[]) =>
  rutas.map(ruta => {
    try {
      return { dicho: JSON.parse(String(leer(ruta)[1])) };
    } catch (error) {
      return error instanceof SyntaxError ? { dicho: null } : { error: codigoDe(error, ruta) };
    }
  });

interface Vista {
  huella: string;
  nombres: string[];
  /** De cada uno, tres números: sus bytes (-1 si no está), cuándo cambió y si es carpeta. */
  datos: Float64Array;
  /** Cuándo se miraron todos. */
  completa: number;
  /** Cuándo cambió la carpeta: si sigue igual, adentro están los mismos. */
  carpeta: number;
}

/** Las últimas listas: a cada rato se preguntan otra vez, y casi nunca cambió nada. */
const vistas = new Map<string, Vista>();
const MUCHAS = 300;
/** Lo que lleva rato sin cambiar se mira sólo de vez en cuando. */
const QUIETO = 60_000;
const DE_VEZ_EN_CUANDO = 20_000;
/** Mirar miles de fechas es casi todo lo que gasta una auditoría quieta: entre tantas, a la mitad de veces. */
const MILES = 1000;
/** Dos cambios tan juntos pueden llevar la misma hora. */
const RECIEN = 3000;

/** La misma en cualquier lector: con la compu ocupada hay varios, y les toca por turnos. */
const deLaLista = (nombres: string[], datos: Float64Array): string =>
  createHash('sha256')
    .update(JSON.stringify(nombres))
    .update(new Uint8Array(datos.buffer))
    .digest('base64');

function mirar(carpeta: string): Vista {
  const antes = vistas.get(carpeta);
  const ahora = Date.now();
  const { mtimeMs: suya } = statSync(carpeta);
  const espera = antes && antes.nombres.length >= MILES ? 2 * DE_VEZ_EN_CUANDO : DE_VEZ_EN_CUANDO;
  const reciente = antes !== undefined && Math.abs(ahora - antes.completa) < espera;
  // Poner un archivo en lugar de otro también cambia la carpeta.
  const quieta = reciente && antes.carpeta === suya && ahora - suya > RECIEN;
  const nombres = quieta ? antes.nombres : readdirSync(carpeta);
  const mismos =
    quieta ||
    (antes?.nombres.length === nombres.length && nombres.every((n, i) => n === antes.nombres[i]));
  const datos = mismos ? antes.datos : new Float64Array(3 * nombres.length);
  let cambio = !mismos;
  for (let i = 0; i < nombres.length; i++) {
    const n = 3 * i;
    if (quieta && ahora - datos[n + 1]! > QUIETO) continue;
    // Una liga rota o un archivo que se fue en este instante no están.
    const suyos = statSync(`${carpeta}${sep}${nombres[i]}`, { throwIfNoEntry: false });
    const [bytes, cuando] = suyos ? [suyos.size, suyos.mtimeMs] : [-1, 0];
    if (datos[n] !== bytes || datos[n + 1] !== cuando) {
      datos.set([bytes, cuando, suyos?.isDirectory() ? 1 : 0], n);
      cambio = true;
    }
    if (i % 64 === 0) avanza();
  }
  const huella = cambio ? deLaLista(nombres, datos) : antes!.huella;
  const completa = quieta ? antes.completa : ahora;
  const vista = { huella, nombres, datos, completa, carpeta: suya };
  vistas.delete(carpeta);
  vistas.set(carpeta, vista);
  if (vistas.size > MUCHAS) vistas.delete(vistas.keys().next().value!);
  return vista;
}

function listar({ ruta, huella: conocida }: ListaConocida) {
  avanza();
  sinLigas(ruta);
  const { huella, nombres, datos } = mirar(ruta);
  if (huella === conocida) return { huella };
  const entradas = nombres.flatMap((nombre, i) => {
    const [bytes, cambio, esCarpeta] = datos.subarray(3 * i, 3 * i + 3);
    return bytes === -1 ? [] : { nombre, bytes, cambio, carpeta: esCarpeta === 1 };
  });
  return { huella, entradas };
}

const listarVarias = (listas: readonly ListaConocida[]) =>
  listas.map(una => {
    try {
      return listar(una);
    } catch (error) {
      return { error: codigoDe(error, una.ruta) };
    }
  });

const comoTexto = (dicho: unknown): Respuesta => [{}, Buffer.from(JSON.stringify(dicho))];

/** Lo mismo de cada rato: si todo sigue como estaba, se contesta sólo eso. */
function repasar({ rutas, listas, huella: conocida }: Pedido & { que: 'repasar' }): Respuesta {
  const datos = datosDeVarios(rutas);
  const dichas = listarVarias(listas);
  const como = [datos, dichas.map(una => ('error' in una ? una.error : una.huella))];
  const huella = createHash('sha256').update(JSON.stringify(como)).digest('base64');
  return huella === conocida ? [{}] : comoTexto({ huella, datos, listas: dichas });
}

/**
 * La carpeta de una auditoría que se movió o no está conectada no se inventa: tampoco sus registros, si ahí sólo quedó lo que
 * su asistente siguió escribiendo.
 */
function prepararLugar(ruta: string): void {
  const trabajo = trabajoDe(ruta);
  if (trabajo) statSync(join(trabajo, '_control'));
  mkdirSync(dirname(ruta), { recursive: true });
}

/** Un archivo que no está no es lo mismo que una auditoría que no está. */
function codigoDe(error: unknown, ruta: string): string {
  const { code = 'ERROR' } = error as NodeJS.ErrnoException;
  const trabajo = code === 'ENOENT' && trabajoDe(ruta);
  return trabajo && !existsSync(trabajo) ? SIN_CARPETA : code;
}

/** Aparta el primer nombre libre, para que nadie más lo tome ni se escriba sobre otro archivo. */
function apartar(carpeta: string, nombre: string): string {
  const { name, ext } = parse(nombre);
  for (let n = 1; ; n++) {
    const libre = n === 1 ? nombre : `${name} (${n})${ext}`;
    try {
      closeSync(openSync(join(carpeta, libre), 'wx'));
      return libre;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
  }
}

/** Pasa por todo un archivo, trozo por trozo. */
function recorrer(ruta: string, alTrozo: (trozo: Buffer) => void): void {
  const archivo = openSync(ruta, 'r');
  try {
    const trozo = Buffer.allocUnsafe(TROZO);
    for (let hay = readSync(archivo, trozo); hay > 0; hay = readSync(archivo, trozo)) {
      alTrozo(trozo.subarray(0, hay));
      avanza();
    }
  } finally {
    closeSync(archivo);
  }
}

/** Lo que el sistema deja en una carpeta no es de nadie. */
const DEL_SISTEMA = /^(?:\.DS_Store|Thumbs\.db|desktop\.ini|Icon\r)$/;

function estaVacia(carpeta: string): boolean {
  const abierta = opendirSync(carpeta);
  try {
    let una = abierta.readSync();
    while (una && DEL_SISTEMA.test(una.name)) una = abierta.readSync();
    return una === null;
  } finally {
    abierta.closeSync();
  }
}

/** Le cambia el nombre sin abrirlo, sea lo que sea: también si no se deja leer, o si ya no hay espacio. */
function apartarDanado(ruta: string): Respuesta {
  const { dir, name, ext } = parse(ruta);
  sinLigas(dir);
  for (let n = 1; ; n++) {
    const nombre = `${name} (dañado)${n === 1 ? '' : ` (${n})`}${ext}`;
    if (lstatSync(join(dir, nombre), { throwIfNoEntry: false })) continue;
    renameSync(ruta, join(dir, nombre));
    return [{ nombre }];
  }
}

function huellaDe(ruta: string): Respuesta {
  const suma = createHash('sha256');
  recorrer(ruta, trozo => suma.update(trozo));
  return [{ huella: suma.digest('hex') }];
}

function pasar(origen: string, destino: string): void {
  const archivo = openSync(destino, 'wx');
  try {
    recorrer(origen, trozo => {
      for (let van = 0; van < trozo.length; ) van += writeSync(archivo, trozo, van);
    });
  } finally {
    closeSync(archivo);
  }
}

/** Copia el archivo completo antes de darle su nombre: de esa carpeta se toma la evidencia. */
function copiar(origen: string, carpeta: string, comoSeLlama: string): Respuesta {
  mkdirSync(carpeta, { recursive: true });
  const parcial = join(carpeta, `.${process.pid}-${Date.now()}.parcial`);
  try {
    pasar(origen, parcial);
    const nombre = apartar(carpeta, comoSeLlama);
    try {
      renameSync(parcial, join(carpeta, nombre));
    } catch (error) {
      rmSync(join(carpeta, nombre), { force: true });
      throw error;
    }
    return [{ nombre }];
  } finally {
    rmSync(parcial, { force: true });
  }
}

/** Los demás escriben, o leen sin fijarse en las ligas. */
const DE_LEER = new Set<Pedido['que']>([
  'leer',
  'leerVarios',
  'lugar',
  'datos',
  'listar',
  'repasar',
  'apartar',
]);

function atender(pedido: Pedido, cuerpo: Buffer): Respuesta {
  const { ruta } = pedido;
  if (!DE_LEER.has(pedido.que)) sinLigas(ruta);
  switch (pedido.que) {
    case 'leer':
      return leer(ruta, pedido.ultimos);
    case 'leerVarios':
      return comoTexto(leerVarios(pedido.rutas));
    case 'datos':
      return comoTexto(datosDeVarios(pedido.rutas));
    case 'lugar':
      return [{ lugar: realpathSync.native(ruta) }];
    case 'listar':
      return comoTexto(listarVarias(pedido.listas));
    case 'repasar':
      return repasar(pedido);
    case 'escribir':
      prepararLugar(ruta);
      escribirEnteroYa(ruta, cuerpo, pedido.modo === undefined ? {} : { modo: pedido.modo });
      return [{}];
    case 'agregar':
      prepararLugar(ruta);
      agregarYa(ruta, JSON.parse(cuerpo.toString()));
      return [{}];
    case 'quitar':
      if (existsSync(ruta)) rmSync(ruta);
      return [{}];
    case 'crear':
      mkdirSync(ruta, { recursive: true });
      return [{}];
    case 'vacia':
      return [{ vacia: estaVacia(ruta) }];
    case 'apartar':
      return apartarDanado(ruta);
    case 'copiar':
      return copiar(pedido.origen, ruta, pedido.nombre);
    case 'huella':
      return huellaDe(ruta);
  }
}

function contestar({ encabezado, cuerpo }: Trama): void {
  ultima = Date.now();
  try {
    mandar(...atender(encabezado as unknown as Pedido, cuerpo));
  } catch (error) {
    mandar({ error: codigoDe(error, String(encabezado.ruta)) });
  }
}

// Ya arrancó.
mandar({ sigue: true });
const desempacar = crearDesempacar();
const entrada = Buffer.allocUnsafe(64 * 1024);
// La aplicación cierra esta entrada al irse.
for (let hay = readSync(0, entrada); hay > 0; hay = readSync(0, entrada))
  for (const trama of desempacar(Buffer.from(entrada.subarray(0, hay)))) contestar(trama);
