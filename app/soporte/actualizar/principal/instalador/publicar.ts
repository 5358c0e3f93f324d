// Del lado de quien hace Varemo: deja una versión donde se publican, y arma la copia que deja el instalador.
import { createHash, createPublicKey, type KeyObject } from 'node:crypto';
import { copyFile, mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { escribirEntero } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../../cimientos/nucleo/principal/lugares.ts';
import { enLista, NOMBRE as LISTA, listar } from '../../../../compu/faltas/principal/archivos.ts';
import { ARRANQUE, crearCopia } from './copia.ts';
import { type Descripcion, firmarDescripcion, nombreDe } from './descripcion.ts';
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

export async function publicar(publicacion: Publicacion): Promise<Descripcion> {
  const { version, archivos, llave, carpeta } = publicacion;
  const { canal = 'latest', sistema = process.platform } = publicacion;
  const paquete = await empacar(archivos);
  const descripcion = {
    ...{ version, canal, sistema, archivo: `varemo-${version}-${sistema}.paquete` },
    ...{ medida: paquete.length, sha512: createHash('sha512').update(paquete).digest('hex') },
  };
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
