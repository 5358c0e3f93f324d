// Lo que se abre de una carpeta de la auditoría: nunca algo de fuera de ella, y nunca un programa.
import path, { dirname, extname, resolve } from 'node:path';
import type { Puerta } from '../../carpetas/principal/puerta.ts';
import type { AbrirDeUna } from './abrir.ts';

/** Lo que se abre con su programa. Lo comprimido no: se desharía adentro de una copia. */
const DOCUMENTOS = new Set(
  (
    '.xlsx .xlsm .xls .xlsb .csv .tsv .ods .docx .doc .rtf .odt .pdf .txt .json .xml .png .jpg .jpeg ' +
    '.gif .bmp .heic .tif .tiff .pptx .ppt .msg .eml .md .markdown'
  ).split(' '),
);
/** El sistema corre una carpeta con este nombre como un programa. «Norte, S.A. de C.V» no lo es. */
export const PAQUETE = /\.[a-z][a-z0-9]+$/i;

export const esDocumento = (ruta: string): boolean => DOCUMENTOS.has(extname(ruta).toLowerCase());

/** Si es esa carpeta o está adentro. En Windows, de un disco a otro no hay camino: se contesta la ruta entera. */
export function estaEn(carpeta: string, ruta: string, { relative, isAbsolute } = path): boolean {
  const camino = relative(carpeta, ruta);
  return !/^\.\.(?:[\\/]|$)/.test(camino) && !isAbsolute(camino);
}

/** Con sólo mirar en otra compu, Windows le manda la cuenta de la persona. */
export const esDeOtraCompu = (carpeta: string, ruta: string, camino = path): boolean =>
  camino.sep === '\\' && /^[\\/]{2}/.test(ruta) && !estaEn(carpeta, ruta, camino);

/** La ruta dentro de esa carpeta, o null si se sale, también por una liga. */
export async function adentro(
  puerta: Pick<Puerta, 'lugar'>,
  carpeta: string,
  dicha: unknown,
): Promise<string | null> {
  if (typeof dicha !== 'string' || !dicha.trim()) return null;
  const escrita = resolve(carpeta, dicha);
  if (esDeOtraCompu(carpeta, escrita)) return null;
  const [ruta, casa] = await Promise.all([puerta.lugar(escrita), puerta.lugar(carpeta)]);
  if (!ruta || !casa) return null;
  return ruta !== casa && estaEn(casa, ruta) ? ruta : null;
}

const NO_ES = 'No es un documento: Varemo no lo abre.';

/** Un documento o una carpeta; lo demás puede ser un programa. */
export const abrirDocumento = (
  abrir: AbrirDeUna,
  ruta: string,
  trabajo: string,
  carpeta = false,
): ReturnType<AbrirDeUna> =>
  (carpeta ? !PAQUETE.test(ruta) : esDocumento(ruta))
    ? abrir(ruta, trabajo)
    : Promise.resolve({ error: NO_ES });

/** Un documento o una carpeta se abre; de lo demás, que puede ser un programa, se abre la carpeta donde está. */
export async function abrirDeFuera(
  puerta: Pick<Puerta, 'datos'>,
  abrir: AbrirDeUna,
  ruta: string,
  trabajo: string,
): ReturnType<AbrirDeUna> {
  const seAbre = esDocumento(ruta) || (!PAQUETE.test(ruta) && (await puerta.datos(ruta))?.carpeta);
  return seAbre ? abrir(ruta, trabajo) : abrirDocumento(abrir, dirname(ruta), trabajo, true);
}
