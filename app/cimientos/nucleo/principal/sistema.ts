// Lo que cambia de una compu a otra se pregunta aquí y se pasa a quien lo ocupe: así una prueba
// recorre en Linux el camino de Windows.
import { existsSync, readFileSync } from 'node:fs';
import { homedir, totalmem } from 'node:os';
import { join } from 'node:path';
import { RAIZ } from './lugares.ts';

export interface Sistema {
  plataforma: NodeJS.Platform;
  /** Las variables de entorno; lo que se les pone lo heredan los programas que se abran. */
  entorno: NodeJS.ProcessEnv;
  /** La carpeta de la persona. */
  casa: string;
  /** La memoria total de la compu, en bytes. */
  memoria: number;
  /** Es la aplicación instalada, no una copia de desarrollo. */
  instalada: boolean;
  /** Donde viene lo que la aplicación trae consigo: el plugin y, en la Mac, su Python. */
  recursos: string;
  /** La carpeta de datos de la aplicación para esta persona. */
  datos: string;
}

/** Una copia de desarrollo trae las herramientas con que se arma. */
export const INSTALADA = !existsSync(join(RAIZ, 'herramientas'));

/** Esta compu de verdad. La carpeta de datos la da el escritorio. */
export function leerSistema(datos: string): Sistema {
  return {
    plataforma: process.platform,
    entorno: process.env,
    casa: homedir(),
    memoria: totalmem(),
    instalada: INSTALADA,
    recursos: RAIZ,
    datos,
  };
}

/** Donde caen sus descargas: en Linux se llama como diga su idioma. */
export function descargasDe({
  plataforma,
  entorno,
  casa,
}: Pick<Sistema, 'plataforma' | 'entorno' | 'casa'>): string {
  if (plataforma === 'linux')
    try {
      const dichas = join(entorno.XDG_CONFIG_HOME || join(casa, '.config'), 'user-dirs.dirs');
      const suya = /^XDG_DOWNLOAD_DIR="(.+)"/m.exec(readFileSync(dichas, 'utf8'))?.[1];
      if (suya) return suya.replace(/^\$HOME/, () => casa);
    } catch {
      // Sin ese archivo, la de siempre.
    }
  return join(casa, 'Downloads');
}
