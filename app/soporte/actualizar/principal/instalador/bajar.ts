// Traer una versión de su dirección: por trozos que siguen donde se quedó, cada uno con su límite de tiempo y de
// tamaño.
import { appendFile, stat, truncate } from 'node:fs/promises';
import type { Hacer } from '../../../../cimientos/nube/principal/llevar.ts';
import { recibir } from '../../../../cimientos/nube/principal/recibir.ts';
import { fallar } from './fallar.ts';

/** Con un internet de 5 kB por segundo todavía llega uno a tiempo, y lo que llegó ya no se baja otra vez. */
const TROZO = 256 * 1024;
const LIMITES = { enTotal: 60_000, callada: 20_000 };

/** El trozo pedido, o todo si no se pide uno; `tope`, lo más que puede medir. */
export async function traer(
  direccion: string,
  { desde, tope }: { desde?: number; tope: number },
  hacer: Hacer,
): Promise<Buffer> {
  const rango = desde !== undefined && `bytes=${desde}-${desde + tope - 1}`;
  const headers = { 'Cache-Control': 'no-cache', ...(rango && { Range: rango }) };
  const recibida = await recibir(direccion, { headers }, { ...LIMITES, tope }, hacer);
  if (!('codigo' in recibida))
    return recibida.tardo
      ? fallar('ETIMEDOUT', 'Tardó demasiado en contestar')
      : fallar('ECONNREFUSED', 'No se pudo llegar a donde se publican las versiones');
  const { codigo, cuerpo } = recibida;
  if (codigo !== (rango ? 206 : 200)) return fallar(`HTTP_ERROR_${codigo}`, `Contestó ${codigo}`);
  return cuerpo ?? fallar('ECONNABORTED', 'Lo que contestó no llegó entero');
}

/** Deja en `archivo` los bytes que falten hasta `medida`. */
export async function bajar(
  direccion: string,
  archivo: string,
  medida: number,
  hacer: Hacer,
): Promise<void> {
  let lleva = await stat(archivo).then(
    ({ size }) => size,
    () => 0,
  );
  if (lleva > medida) {
    await truncate(archivo);
    lleva = 0;
  }
  while (lleva < medida) {
    const tope = Math.min(TROZO, medida - lleva);
    const trozo = await traer(direccion, { desde: lleva, tope }, hacer);
    if (trozo.length === 0) return fallar('ECONNABORTED', 'Dejó de mandar');
    await appendFile(archivo, trozo);
    lleva += trozo.length;
  }
}
