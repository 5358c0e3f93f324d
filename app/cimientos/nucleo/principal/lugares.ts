// Dónde está la aplicación en el disco.
import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

function subirHasta(archivo: string): string {
  let carpeta = dirname(fileURLToPath(import.meta.url));
  while (!existsSync(join(carpeta, archivo))) {
    const arriba = dirname(carpeta);
    if (arriba === carpeta)
      throw new Error(`No se encontró la carpeta de la aplicación (${archivo}).`);
    carpeta = arriba;
  }
  return carpeta;
}

/** La carpeta de la aplicación: la que tiene su package.json. */
export const RAIZ = subirHasta('package.json');
/** Donde queda lo que se arma para correr: la página y lo del escritorio. */
export const ARMADO = join(RAIZ, 'dist');
