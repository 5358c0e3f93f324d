// Lo que una sesión deja en la carpeta de configuración de Claude Code. Se borra sólo lo suyo: en la
// misma auditoría pueden vivir otras.
import { lstat, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Equipo } from '../programa/equipo.ts';

/** Las ids de conversación, tal como nombran archivos: nada más entra a una ruta. */
export const idDeSesion = (id: unknown): id is string =>
  typeof id === 'string' && /^[0-9a-f-]{36}$/.test(id);

/** La carpeta de configuración de Claude Code, como la alcanza la aplicación. */
export function carpetaConfig(entorno: NodeJS.ProcessEnv, { sistema, linux }: Equipo): string {
  const puesta = entorno.CLAUDE_CONFIG_DIR;
  if (linux.activo()) return puesta ? linux.aWindows(puesta) : join(linux.casa(), '.claude');
  return puesta || join(sistema.casa, '.claude');
}

export async function borrarRastro(
  entorno: NodeJS.ProcessEnv,
  id: string,
  equipo: Equipo,
): Promise<void> {
  if (!idDeSesion(id)) return;
  try {
    const proyectos = join(carpetaConfig(entorno, equipo), 'projects');
    for (const proyecto of await readdir(proyectos)) {
      // La que trabajó en una carpeta sólo suya, con su mismo nombre, tiene ahí su propio proyecto.
      if (proyecto.endsWith(id)) {
        await rm(join(proyectos, proyecto), { recursive: true, force: true, maxRetries: 5 });
        continue;
      }
      const suya = join(proyectos, proyecto, id);
      const esCarpeta = await lstat(suya).then(
        datos => datos.isDirectory(),
        () => false,
      );
      if (esCarpeta) await rm(suya, { recursive: true, force: true, maxRetries: 5 });
      await rm(`${suya}.jsonl`, { force: true });
    }
  } catch {
    // Sin proyectos no hay rastro, y lo que no se deja borrar no detiene a nadie.
  }
}
