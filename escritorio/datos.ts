// Dónde guarda la aplicación lo de esta persona en esta compu.
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';

const NOMBRE = 'Varemo';

/** `VAREMO_DATOS` pone otra en su lugar: así el desarrollo y las pruebas no tocan la de la persona. */
export function carpetaDeDatos(
  entorno: NodeJS.ProcessEnv = process.env,
  sistema: NodeJS.Platform = process.platform,
): string {
  if (entorno.VAREMO_DATOS) return resolve(entorno.VAREMO_DATOS);
  if (sistema === 'darwin') return join(homedir(), 'Library', 'Application Support', NOMBRE);
  if (sistema === 'win32')
    return join(entorno.APPDATA || join(homedir(), 'AppData', 'Roaming'), NOMBRE);
  return join(entorno.XDG_CONFIG_HOME || join(homedir(), '.config'), NOMBRE);
}
