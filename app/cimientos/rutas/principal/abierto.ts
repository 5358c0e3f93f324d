// Si un archivo está abierto en Excel, Word o LibreOffice, por la marca que dejan a su lado. El archivo no se toca.
import { basename, dirname, join } from 'node:path';
import type { Puerta } from '../../carpetas/principal/puerta.ts';

/** Word le quita al nombre hasta dos letras. */
const marcasDe = (archivo: string) => [
  ...[0, 1, 2].map(letras => `~$${archivo.slice(letras)}`),
  `.~lock.${archivo}#`,
];

/** Una que quedó de un programa que se cayó no lo deja abierto para siempre; lo mismo cuenta el plugin. */
const UN_DIA = 24 * 3_600_000;

export async function estaAbierto(
  puerta: Pick<Puerta, 'datos' | 'listar'>,
  ruta: string,
): Promise<boolean> {
  const carpeta = dirname(ruta);
  const juntos = new Set((await puerta.listar(carpeta)).map(({ nombre }) => nombre));
  const marcas = marcasDe(basename(ruta)).filter(marca => juntos.has(marca));
  const datos = await Promise.all(marcas.map(marca => puerta.datos(join(carpeta, marca))));
  return datos.some(una => una && Date.now() - una.cambio < UN_DIA);
}
