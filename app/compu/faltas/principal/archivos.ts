// Los archivos que la aplicación trae consigo: un antivirus puede apartar uno sin decir nada. Al armarla
// se apunta cuáles son, y en Windows se ve que sigan ahí; sólo se pregunta si están, no se abren.
import { access, readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';

export const NOMBRE = 'archivos.json';
const CARPETAS = ['windows', 'plugin'];
/** Lo que cada sistema deja a su paso. */
const SIN_CONTAR = /^(?:__pycache__|\.DS_Store|Thumbs\.db|desktop\.ini|.*\.pyc)$/;
/** Los que la aplicación corre por su nombre. */
const MINIMOS = ['windows/preparar_windows.ps1', 'windows/preparar_linux.sh'];

/** Lo que hay en esas carpetas, en orden. */
export async function listar(recursos: string): Promise<string[]> {
  async function recorrer(carpeta: string): Promise<string[]> {
    const adentro = await readdir(join(recursos, carpeta), { withFileTypes: true }).catch(() => []);
    const suyos = adentro
      .filter(({ name }) => !SIN_CONTAR.test(name))
      .map(entrada => {
        const ruta = `${carpeta}/${entrada.name}`;
        if (entrada.isDirectory()) return recorrer(ruta);
        return entrada.isFile() ? [ruta] : [];
      });
    return (await Promise.all(suyos)).flat();
  }
  return (await Promise.all(CARPETAS.map(recorrer))).flat().sort();
}

/** Lo que dice el archivo que los apunta. */
export const enLista = (archivos: readonly string[]): string =>
  `${JSON.stringify({ version: 1, archivos })}\n`;

/** Al armar la aplicación; contesta cuántos apuntó. */
export async function escribirLista(recursos: string): Promise<number> {
  const archivos = await listar(recursos);
  await writeFile(join(recursos, NOMBRE), enLista(archivos));
  return archivos.length;
}

const valida = (ruta: string) =>
  /^(?:windows|plugin)\/./.test(ruta) && !ruta.includes('\\') && !ruta.split('/').includes('..');

export async function leerLista(recursos: string): Promise<string[] | null> {
  try {
    const leido: unknown = JSON.parse(await readFile(join(recursos, NOMBRE), 'utf8'));
    const rutas = textos(esRegistro(leido) && leido.archivos).filter(valida);
    return rutas.length > 0 ? rutas : null;
  } catch {
    return null;
  }
}

/** `raices`: dónde están en esta compu los guiones de Windows y el plugin. */
export async function faltantes(
  raices: { windows: string; plugin: string },
  lista: readonly string[] | null,
  plataforma: NodeJS.Platform = process.platform,
): Promise<string[]> {
  // En la Mac la aplicación va sellada con su firma.
  if (plataforma !== 'win32') return [];
  const faltan: string[] = [];
  for (const ruta of lista ?? MINIMOS) {
    const [raiz, ...partes] = ruta.split('/');
    const donde = join(raices[raiz === 'windows' ? 'windows' : 'plugin'], ...partes);
    if (
      !(await access(donde).then(
        () => true,
        () => false,
      ))
    )
      faltan.push(ruta);
  }
  return faltan;
}
