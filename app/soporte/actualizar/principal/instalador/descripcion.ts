// Lo que se publica de cada versión: cuál es, para quién y cómo se reconoce su paquete, firmado por quien hace
// Varemo. De una dirección cualquiera no se cree nada más.
import { type KeyLike, sign, verify } from 'node:crypto';
import { version as versionDe } from '../../comun/versiones.ts';
import { fallar } from './fallar.ts';

export interface Descripcion {
  version: string;
  /** `latest`, la de todos, o `pruebas`. */
  canal: string;
  sistema: string;
  /** El nombre del paquete, junto a la descripción. */
  archivo: string;
  /** Los bytes del paquete. */
  medida: number;
  /** La huella de todo el paquete. */
  sha512: string;
}

const CAMPOS = ['version', 'canal', 'sistema', 'archivo', 'medida', 'sha512'] as const;
const SUFIJOS: Partial<Record<string, string>> = { win32: '', darwin: '-mac' };

/** Cómo se llama la de ese canal para ese sistema: `latest.yml`, `pruebas-mac.yml`. */
export const nombreDe = (canal: string, sistema: string): string =>
  `${canal}${SUFIJOS[sistema] ?? `-${sistema}`}.yml`;

export function firmarDescripcion(descripcion: Descripcion, llave: KeyLike): string {
  const dicho = CAMPOS.map(campo => `${campo}: ${descripcion[campo]}\n`).join('');
  return `${dicho}firma: ${sign(null, Buffer.from(dicho), llave).toString('base64')}\n`;
}

/** Sólo la firmada con la llave de esa dirección; cualquier otra cosa falla. */
export function leerDescripcion(texto: string, llave: KeyLike): Descripcion {
  const [, dicho, firma] = /^(version: [\s\S]*\n)firma: (\S+)\n$/.exec(texto) ?? [];
  if (!dicho || !firma)
    return fallar('ERR_UPDATER_INVALID_INFO', 'Lo que contestó no describe una versión');
  if (!verify(null, Buffer.from(dicho), llave, Buffer.from(firma, 'base64')))
    return fallar('ERR_UPDATER_INVALID_SIGNATURE', 'La firma de la versión no es la de Varemo');
  const datos = Object.fromEntries(
    dicho.split('\n').map(renglon => renglon.split(/: (.*)/, 2) as [string, string]),
  );
  const version = versionDe(datos.version);
  const medida = Number(datos.medida);
  const { canal = '', sistema = '', archivo = '', sha512 = '' } = datos;
  if (!version || !Number.isSafeInteger(medida) || !/^[\w.-]+$/.test(archivo))
    return fallar('ERR_UPDATER_INVALID_INFO', 'La descripción de la versión está incompleta');
  return { version, canal, sistema, archivo, medida, sha512 };
}
