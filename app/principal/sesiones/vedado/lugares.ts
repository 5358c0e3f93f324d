// A dónde llega de verdad una carpeta: si se entra a ella por una liga, lo que la cierra tiene que valer
// también allá.
import { realpath } from 'node:fs/promises';
import { isAbsolute, resolve } from 'node:path';
import { aLoMas } from '../../nucleo/plazo.ts';
import type { Equipo } from '../programa/equipo.ts';

const LIMITE = 2000;
/** Una carpeta que no contesta se pregunta una sola vez a la vez. */
const preguntadas = new Map<string, Promise<string | null>>();

function lugarDe(ruta: string): Promise<string | null> {
  let llega = preguntadas.get(ruta);
  if (!llega) {
    // Si todavía no existe, no lleva a ningún otro lugar.
    llega = realpath(ruta)
      .catch(() => null)
      .finally(() => preguntadas.delete(ruta));
    preguntadas.set(ruta, llega);
  }
  return aLoMas(LIMITE, llega);
}

/** La lista, con el lugar al que lleva cada carpeta que sea una liga. */
export async function conSuLugar(
  carpetas: readonly string[],
  { linux, sistema }: Equipo,
): Promise<string[]> {
  // Dentro de Linux en Windows las rutas son de allá: desde aquí no se pueden seguir.
  if (linux.activo()) return [...new Set(carpetas)];
  const lugares = carpetas.map(async entrada => {
    const ruta = entrada.replace(/^~(?=\/)/, () => sistema.casa);
    if (!isAbsolute(ruta) || ruta.includes('*')) return [];
    const lugar = await lugarDe(ruta);
    return lugar && lugar !== resolve(ruta) ? [lugar] : [];
  });
  return [...new Set([...carpetas, ...(await Promise.all(lugares)).flat()])];
}
