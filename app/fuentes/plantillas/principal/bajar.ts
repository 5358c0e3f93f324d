// Trae la biblioteca de plantillas del despacho a una carpeta que es sólo suya. Cada archivo llega entero y
// revisado, o se queda el que había; la lista que lo nombra llega al final.
import { createHash } from 'node:crypto';
import { mkdir, readdir, readFile, rm, rmdir, stat, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import { encabezados } from '../../../cimientos/nube/principal/huellas.ts';
import { type Hacer, llevar } from '../../../cimientos/nube/principal/llevar.ts';
import { recibir } from '../../../cimientos/nube/principal/recibir.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { mover } from '../../../cimientos/nucleo/principal/archivos.ts';

export const LISTA = 'PLANTILLAS_PREDETERMINADAS.tsv';
const MARCA = '.varemo-plantillas';
const DE_LA_MARCA =
  'La llena Varemo con las plantillas de su nube; lo que no venga en la lista se borra.\n';
const BAJANDO = '.varemo-bajando';
const TOPE = 64 * 2 ** 20;
/** Un archivo grande por una red lenta sí acaba de llegar; uno que se quedó callado, no. */
const LIMITES = { callada: 60_000, enTotal: 20 * 60_000, tope: TOPE };

export interface Archivo {
  ruta: string;
  sha256: string;
  bytes: number;
}

export type Resultado =
  | { ok: true; huella: string; archivos: number; bajados: number; borrados: number }
  | { ok: false; error: string };

const esHuella = (valor: unknown): valor is string =>
  typeof valor === 'string' && /^[0-9a-f]{64}$/.test(valor);

/** La misma en Mac y en Windows, y siempre dentro de la carpeta. */
export const rutaValida = (ruta: unknown): ruta is string =>
  typeof ruta === 'string' &&
  ruta.length <= 400 &&
  ruta === ruta.normalize('NFC') &&
  !/[\u0000-\u001f\\:*?"<>|]/.test(ruta) &&
  ruta.split('/').every(parte => parte !== '' && !/^\.|[ .]$/.test(parte));

const igual = (ruta: string) => ruta.normalize('NFC').toLowerCase();

/** La lista que contestó la nube; null si algo de ella no es como debe. */
export function leerLista(cuerpo: Buffer): { huella: string; archivos: Archivo[] } | null {
  let dicho: unknown;
  try {
    dicho = JSON.parse(cuerpo.toString('utf8'));
  } catch {
    return null;
  }
  if (!esRegistro(dicho) || !esHuella(dicho.huella) || !Array.isArray(dicho.archivos)) return null;
  const archivos = dicho.archivos as unknown as Archivo[];
  const sanos = archivos.every(
    uno =>
      esRegistro(uno) &&
      rutaValida(uno.ruta) &&
      esHuella(uno.sha256) &&
      Number.isInteger(uno.bytes) &&
      Number(uno.bytes) >= 0 &&
      Number(uno.bytes) <= TOPE,
  );
  if (!sanos) return null;
  const rutas = new Set(archivos.map(({ ruta }) => igual(ruta)));
  return rutas.size === archivos.length && rutas.has(igual(LISTA))
    ? { huella: dicho.huella, archivos }
    : null;
}

type Traido = { codigo: number; cuerpo: Buffer } | { error: string };

async function traer(config: CloudConfig, ruta: string, hacer: Hacer): Promise<Traido> {
  const dicho = await recibir(config.url + ruta, { headers: encabezados(config) }, LIMITES, hacer);
  if ('tardo' in dicho)
    return {
      error: dicho.tardo ? 'la nube tardó demasiado en contestar' : 'no hay conexión con la nube',
    };
  const { codigo, cuerpo } = dicho;
  return cuerpo ? { codigo, cuerpo } : { error: 'la respuesta no llegó completa' };
}

function porque(traido: Traido): string {
  if ('error' in traido) return traido.error;
  try {
    const { error } = JSON.parse(traido.cuerpo.toString('utf8'));
    if (typeof error === 'string' && error) return error;
  } catch {}
  return `la nube contestó ${traido.codigo}`;
}

const huellaDe = (contenido: Uint8Array) => createHash('sha256').update(contenido).digest('hex');

async function yaEsta(lugar: string, { bytes, sha256 }: Archivo): Promise<boolean> {
  const datos = await stat(lugar).catch(() => null);
  return datos?.size === bytes && huellaDe(await readFile(lugar)) === sha256;
}

async function guardar(lugar: string, contenido: Buffer): Promise<void> {
  await mkdir(dirname(lugar), { recursive: true });
  await writeFile(lugar + BAJANDO, contenido, { flush: true });
  await mover(lugar + BAJANDO, lugar);
}

/** Lo que la nube ya no tiene, y lo que dejó a medias una vez que se cortó. Contesta cuántos borró. */
async function borrarLoDemas(carpeta: string, archivos: readonly Archivo[]): Promise<number> {
  // Sin mirar mayúsculas: en Mac y en Windows, la que sólo cambió de ellas sigue con su nombre de antes.
  const quedan = new Set([MARCA, ...archivos.map(({ ruta }) => igual(ruta))]);
  let borrados = 0;
  async function ver(dentro: string): Promise<void> {
    for (const uno of await readdir(join(carpeta, dentro), { withFileTypes: true })) {
      const ruta = dentro ? `${dentro}/${uno.name}` : uno.name;
      if (uno.isDirectory()) {
        await ver(ruta);
        await rmdir(join(carpeta, ruta)).catch(() => {});
      } else if (!quedan.has(igual(ruta))) {
        await rm(join(carpeta, ruta));
        borrados++;
      }
    }
  }
  await ver('');
  return borrados;
}

/** Las que van al final: mientras no llegan, nadie busca lo que nombran. */
const vaAlFinal = ({ ruta }: Archivo) => igual(ruta) === igual(LISTA) || /^_[^/]*$/.test(ruta);

export async function sincronizar(
  carpeta: string,
  config: CloudConfig,
  hacer: Hacer = llevar,
): Promise<Resultado> {
  const no = (error: string): Resultado => ({ ok: false, error });
  // La que no se deja leer no está vacía: lo que no es de la nube se borraría.
  const hay = await readdir(carpeta).catch((error: NodeJS.ErrnoException): string[] => {
    if (error.code === 'ENOENT') return [];
    throw error;
  });
  if (hay.length > 0 && !hay.includes(MARCA))
    return no(`${carpeta} ya tiene otras cosas: las plantillas van en una carpeta sólo suya`);

  const traida = await traer(config, '/v1/plantillas', hacer);
  if ('error' in traida || traida.codigo !== 200)
    return no(`no se pudo leer la lista de plantillas: ${porque(traida)}`);
  const lista = leerLista(traida.cuerpo);
  if (!lista) return no('la lista de plantillas de la nube no llegó completa: no se tocó nada');

  await mkdir(carpeta, { recursive: true });
  await writeFile(join(carpeta, MARCA), DE_LA_MARCA);
  const { archivos, huella } = lista;
  let bajados = 0;
  for (const uno of [...archivos.filter(a => !vaAlFinal(a)), ...archivos.filter(vaAlFinal)]) {
    const { ruta, bytes, sha256 } = uno;
    const lugar = join(carpeta, ...ruta.split('/'));
    if (await yaEsta(lugar, uno)) continue;
    const pedido = `/v1/plantillas/archivo?ruta=${encodeURIComponent(ruta)}`;
    const traido = await traer(config, pedido, hacer);
    if ('error' in traido || traido.codigo !== 200)
      return no(`no se pudo bajar ${ruta}: ${porque(traido)}`);
    if (traido.cuerpo.length !== bytes || huellaDe(traido.cuerpo) !== sha256)
      return no(`${ruta} no llegó igual a su huella: no se usó`);
    try {
      await guardar(lugar, traido.cuerpo);
    } catch (error) {
      const { code, message } = error as NodeJS.ErrnoException;
      return no(`no se pudo guardar ${ruta} (${code ?? message})`);
    }
    bajados++;
  }
  const borrados = await borrarLoDemas(carpeta, archivos);
  return { ok: true, huella, archivos: archivos.length, bajados, borrados };
}
