// La carpeta temporal de una sesión: sólo la lee su dueño, y se borra cuando la sesión acaba.
import { randomBytes } from 'node:crypto';
import { chmod, lstat, mkdir } from 'node:fs/promises';
import type { Equipo } from './equipo.ts';

/** `letra` dice de quién es ("c" para las sesiones). Contesta null donde no puede haberla. */
export async function temporalPrivado(letra: string, equipo: Equipo): Promise<string | null> {
  const { sistema, linux } = equipo;
  // Corta a propósito: con una ruta larga, los comandos de la sesión se van a la carpeta de todos.
  const nombre = `${letra}-${randomBytes(4).toString('hex')}`;
  if (linux.activo()) {
    const casa = `/tmp/varemo-${linux.cuenta().uid}`;
    await linux.carpetaPrivada(casa);
    return linux.aWindows(await linux.carpetaPrivada(`${casa}/${nombre}`));
  }
  if (sistema.plataforma === 'win32') return null;
  const uid = process.getuid?.();
  const casa = `/tmp/varemo-${uid}`;
  await mkdir(casa, { recursive: true, mode: 0o700 });
  // En /tmp escribe cualquiera: otra cuenta pudo dejar ahí una carpeta suya o una liga.
  const datos = await lstat(casa);
  if (!datos.isDirectory() || datos.uid !== uid)
    throw new Error('La carpeta temporal de Varemo es de otra cuenta de esta compu.');
  await chmod(casa, 0o700);
  const ruta = `${casa}/${nombre}`;
  await mkdir(ruta, { mode: 0o700 });
  return ruta;
}
