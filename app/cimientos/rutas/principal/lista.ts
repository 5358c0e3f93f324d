// La lista de las copias que hizo la aplicación. Vive junto a su carpeta, no adentro: lo que la
// persona guarde en la carpeta no está en la lista y nunca se borra.
import type { Stats } from 'node:fs';
import { rename, rm, writeFile } from 'node:fs/promises';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import { apartarDanado, leerJson, nuncaSeLeera } from '../../nucleo/principal/archivos.ts';

export interface Copia {
  tam: number;
  fecha: number;
  /** El original, como se pidió, con el tamaño y la fecha que tenía. */
  de: string;
  deTam: number;
  deFecha: number;
  usada: number;
}

/** Por nombre de copia, en NFC: algunos discos regresan los acentos separados de su letra. */
export type Lista = Map<string, Copia>;

const archivo = (carpeta: string) => `${carpeta}.json`;

/**
 * Si ahora no se deja leer, falla: con otra en su lugar, las copias que ya estaban se quedarían para siempre. La que nunca se
 * dejará se aparta, o ya no se copiaría ninguna.
 */
export async function leerLista(carpeta: string): Promise<Lista> {
  const leido = await leerJson(archivo(carpeta), error => {
    if (!nuncaSeLeera(error)) throw error;
    apartarDanado(archivo(carpeta));
  });
  const copias = Object.entries(esRegistro(leido) ? leido : {}) as [string, Copia][];
  return new Map(copias.filter(([, copia]) => esRegistro(copia)));
}

export const textoDe = (lista: Lista) => JSON.stringify(Object.fromEntries(lista));

export async function guardarLista(carpeta: string, lista: Lista): Promise<void> {
  const nuevo = `${archivo(carpeta)}.nuevo`;
  const texto = textoDe(lista);
  await writeFile(nuevo, texto);
  try {
    await rename(nuevo, archivo(carpeta));
  } catch {
    // En Windows un antivirus puede retener un momento lo recién escrito.
    await writeFile(archivo(carpeta), texto);
    await rm(nuevo, { force: true }).catch(() => {});
  }
}

/** Si el archivo sigue siendo la copia que se hizo, sin cambios de la persona. */
export function intacta(copia: Copia | undefined, datos: Stats): copia is Copia {
  return (
    copia !== undefined &&
    datos.isFile() &&
    datos.size === copia.tam &&
    Math.abs(datos.mtimeMs - copia.fecha) < 2
  );
}

let ultimo: Promise<unknown> = Promise.resolve();

/** Uno a la vez: dos copias que acaban juntas no toman el mismo nombre. */
export function enTurno<T>(paso: () => Promise<T>): Promise<T> {
  const mio = ultimo.then(paso, paso);
  ultimo = mio.catch(() => {});
  return mio;
}
