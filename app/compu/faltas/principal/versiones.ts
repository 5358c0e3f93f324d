// La versión de los programas con que se hacen los papeles, sin abrirlos de más.
import { join } from 'node:path';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { oir } from '../../../cimientos/programas/principal/corto.ts';
import { lanzar } from '../../../cimientos/programas/principal/lanzar.ts';
import { esArchivo } from '../../../cimientos/programas/principal/python.ts';
import { versionDe } from '../comun/piezas.ts';
import type { Correr } from './sondas.ts';

const LIMITE = 8000;

/** Lo que dice un programa por sus dos salidas: varios escriben su versión en la de errores. */
export async function todoLoQueDice(
  programa: string,
  args: readonly string[],
  { limite = LIMITE, entorno }: { limite?: number; entorno?: NodeJS.ProcessEnv } = {},
): Promise<{ codigo: number; salida: string }> {
  const errores: string[] = [];
  const { codigo, salida } = await oir(() => {
    const hijo = lanzar(programa, args, { stdio: ['ignore', 'pipe', 'pipe'], entorno });
    hijo.stderr?.setEncoding('utf8').on('data', (parte: string) => errores.push(parte));
    return hijo;
  }, limite);
  return { codigo: codigo ?? -1, salida: salida + errores.join('') };
}

export async function versionDePrograma(
  { entorno }: Pick<Sistema, 'entorno'>,
  nombre: string,
  pregunta: string,
): Promise<string | null> {
  const ruta = (entorno.PATH ?? '')
    .split(':')
    .filter(Boolean)
    .map(carpeta => join(carpeta, nombre))
    .find(esArchivo);
  return ruta ? versionDe((await todoLoQueDice(ruta, [pregunta])).salida) : null;
}

const LIBREOFFICE = '/Applications/LibreOffice.app';

/** En la Mac se lee de su ficha: abrirlo sin un perfil aparte escribe dentro de la aplicación. */
export async function versionLibreOffice(
  sistema: Pick<Sistema, 'entorno' | 'plataforma'>,
  correr: Correr,
  aplicacion = LIBREOFFICE,
): Promise<string | null> {
  if (sistema.plataforma !== 'darwin') return versionDePrograma(sistema, 'soffice', '--version');
  const ficha = join(aplicacion, 'Contents', 'Info.plist');
  if (!esArchivo(ficha)) return null;
  const pide = ['-extract', 'CFBundleShortVersionString', 'raw', '-o', '-', ficha];
  const { codigo, salida } = await correr('/usr/bin/plutil', pide, LIMITE);
  return codigo === 0 ? versionDe(salida) : null;
}
