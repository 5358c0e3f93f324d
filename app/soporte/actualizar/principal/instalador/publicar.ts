// Del lado de quien hace Varemo: deja una versión donde se publican, y arma la copia que deja el instalador.
import { createHash, createPublicKey, type KeyObject } from 'node:crypto';
import { copyFile, mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { escribirEntero } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../../cimientos/nucleo/principal/lugares.ts';
import { enLista, NOMBRE as LISTA, listar } from '../../../../compu/faltas/principal/archivos.ts';
import { comparar, version as versionDe } from '../../comun/versiones.ts';
import { codigoDelError } from '../errores.ts';
import { ARRANQUE, crearCopia } from './copia.ts';
import { type Descripcion, firmarDescripcion, leerDescripcion, nombreDe } from './descripcion.ts';
import { empacar } from './paquete.ts';

/** Lo que la aplicación instalada lee para saber dónde se publican y con qué llave se firman. */
export function origenEnTexto(url: string, privada: KeyObject): string {
  const llave = createPublicKey(privada).export({ format: 'der', type: 'spki' });
  return `provider: generic\nurl: "${url}"\nllave: ${llave.toString('base64')}\n`;
}

/** El plugin y lo de Windows, con la lista que dice cuáles son. */
export async function delDisco(): Promise<Map<string, Uint8Array>> {
  const rutas = (await listar(RAIZ)).filter(ruta => !ruta.endsWith('.ts'));
  const dichos = await Promise.all(rutas.map(ruta => readFile(join(RAIZ, ruta))));
  const suyos = new Map(rutas.map((ruta, i): [string, Uint8Array] => [ruta, dichos[i]!]));
  return suyos.set(LISTA, Buffer.from(enLista(rutas)));
}

export interface Publicacion extends Pick<Descripcion, 'version'> {
  archivos: ReadonlyMap<string, Uint8Array>;
  canal?: string;
  sistema?: string;
  llave: KeyObject;
  /** Donde se publican. */
  carpeta: string;
}

/** La que está publicada ahí. Con otra llave, ninguna copia instalada tomaría la que sigue: no se publica. */
export async function yaPublicada(
  publicacion: Pick<Publicacion, 'canal' | 'sistema' | 'llave' | 'carpeta'>,
): Promise<Descripcion | null> {
  const { canal = 'latest', sistema = process.platform, llave, carpeta } = publicacion;
  try {
    const texto = await readFile(join(carpeta, nombreDe(canal, sistema)), 'utf8');
    return leerDescripcion(texto, createPublicKey(llave));
  } catch (error) {
    if (codigoDelError(error) !== 'ERR_UPDATER_INVALID_SIGNATURE') return null;
    throw new Error('Las versiones que ya están publicadas se firmaron con otra llave.');
  }
}

/** Una anterior tomaría el lugar de la más nueva sin decirlo. */
export function exigirMasNueva(version: string, antes: Pick<Descripcion, 'version'> | null): void {
  if (antes && (comparar(version, antes.version) ?? 0) < 0)
    throw new Error(
      `Ya está publicada la ${antes.version}, que es más nueva que la ${version}. Si de veras quieres regresar a ésta, agrega --anterior.`,
    );
}

export async function publicar(publicacion: Publicacion): Promise<Descripcion> {
  const [suya] = await publicarPara([publicacion.sistema ?? process.platform], publicacion);
  return suya!;
}

/** La misma, para cada uno de esos sistemas. */
export async function publicarPara(
  sistemas: readonly string[],
  publicacion: Omit<Publicacion, 'sistema'>,
): Promise<Descripcion[]> {
  const { version, archivos } = publicacion;
  if (!versionDe(version))
    throw new Error(`“${version}” no es una versión: son tres números, como 0.2.0.`);
  for (const sistema of sistemas) await yaPublicada({ ...publicacion, sistema });
  const paquete = await empacar(archivos);
  const hechas: Descripcion[] = [];
  for (const sistema of sistemas) hechas.push(await dejar(paquete, { ...publicacion, sistema }));
  return hechas;
}

async function dejar(
  paquete: Uint8Array,
  { version, canal = 'latest', sistema, llave, carpeta }: Publicacion & { sistema: string },
): Promise<Descripcion> {
  const sha512 = createHash('sha512').update(paquete).digest('hex');
  // Se llama como lo que dice: publicar otra vez ese número, o en otro canal, no le cambia el suyo a quien lo baja.
  const archivo = `varemo-${version}-${sistema}-${sha512.slice(0, 12)}.paquete`;
  const descripcion = { version, canal, sistema, archivo, medida: paquete.length, sha512 };
  // La descripción va al final: nadie se entera de un paquete que todavía no está.
  await escribirEntero(join(carpeta, descripcion.archivo), paquete);
  const firmada = firmarDescripcion(descripcion, llave);
  await escribirEntero(join(carpeta, nombreDe(canal, sistema)), firmada);
  return descripcion;
}

/** En `carpeta` queda lo que deja el instalador: se abre con `node abrir.mjs`. */
export async function instalarEn(
  carpeta: string,
  publicadas: string,
  { version, archivo, sha512 }: Descripcion,
): Promise<void> {
  const arranque = join(RAIZ, 'app/soporte/actualizar/principal/instalador/arranque.mjs');
  const paquete = await readFile(join(publicadas, archivo));
  await mkdir(carpeta, { recursive: true });
  await crearCopia(carpeta).agregar(version, paquete, sha512);
  await copyFile(arranque, join(carpeta, ARRANQUE));
  await escribirEntero(join(carpeta, 'version.json'), JSON.stringify({ abre: version }));
}
