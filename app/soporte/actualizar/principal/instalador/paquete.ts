// El paquete de una versión: la lista de sus archivos y, detrás, lo que dice cada uno, todo comprimido.
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { gunzip, gzip } from 'node:zlib';
import { fallar } from './fallar.ts';

/** Ruta (con diagonales, dentro de la versión) y bytes de cada archivo. */
export type Lista = Record<string, number>;

const SALTO = 0x0a;
/** Uno por uno, el disco tardaría varias veces más. */
const JUNTOS = 32;

export function empacar(archivos: ReadonlyMap<string, Uint8Array>): Promise<Buffer> {
  const lista: Lista = {};
  for (const [ruta, dicho] of archivos) lista[ruta] = dicho.length;
  const inicio = Buffer.from(`${JSON.stringify(lista)}\n`);
  return promisify(gzip)(Buffer.concat([inicio, ...archivos.values()]));
}

const seSale = (ruta: string) => /^$|^[/\\]|[:\\]|(?:^|\/)\.\.(?:\/|$)/.test(ruta);

/** Lo pone en esa carpeta, con todo ya escrito en el disco, y contesta su lista. */
export async function desempacar(paquete: Uint8Array, carpeta: string): Promise<Lista> {
  const todo = await promisify(gunzip)(paquete);
  let lugar = todo.indexOf(SALTO) + 1;
  const lista: Lista = JSON.parse(todo.toString('utf8', 0, lugar));
  const archivos = Object.entries(lista).map(([ruta, medida]) => {
    if (seSale(ruta)) fallar('ERR_UPDATER_BAD_PACKAGE', `No es un lugar: ${ruta}`);
    const desde = lugar;
    lugar += medida;
    return { destino: join(carpeta, ruta), dicho: todo.subarray(desde, lugar) };
  });
  if (lugar !== todo.length) return fallar('ERR_UPDATER_BAD_PACKAGE', 'El paquete está incompleto');
  for (const suya of new Set(archivos.map(({ destino }) => dirname(destino))))
    await mkdir(suya, { recursive: true });
  for (let van = 0; van < archivos.length; van += JUNTOS)
    await Promise.all(
      archivos
        .slice(van, van + JUNTOS)
        .map(({ destino, dicho }) => writeFile(destino, dicho, { flush: true })),
    );
  return lista;
}
