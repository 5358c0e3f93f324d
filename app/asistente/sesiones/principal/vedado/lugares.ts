// A dónde llega de verdad una carpeta: si se entra a ella por una liga, lo que la cierra tiene que valer
// también allá.
import { isAbsolute, resolve } from 'node:path';
import { puerta } from '../../../../cimientos/carpetas/principal/puerta.ts';
import type { Equipo } from '../programa/equipo.ts';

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
    // La que no existe o no contesta no lleva, por ahora, a ningún otro lugar.
    const lugar = await puerta.lugar(ruta).catch(() => null);
    return lugar && lugar !== resolve(ruta) ? [lugar] : [];
  });
  return [...new Set([...carpetas, ...(await Promise.all(lugares)).flat()])];
}
