// Lo que una Mac pide para que una aplicación se actualice sola, y dónde lo cuenta su instalador.
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { text } from 'node:stream/consumers';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import { lanzar, terminar } from '../../../cimientos/programas/principal/lanzar.ts';

/** Cómo se llama la aplicación ante el sistema. */
export const IDENTIFICADOR = 'mx.varemo.app';
const LIMITE = 5_000;

export const shipitLog = (casa = homedir()): string =>
  join(casa, 'Library', 'Caches', `${IDENTIFICADOR}.ShipIt`, 'ShipIt_stderr.log');

/** La aplicación está firmada con un Developer ID. Si no se pudo saber, no lo está. */
export async function firmadaEnMac(
  ejecutable = process.execPath,
  codesign = '/usr/bin/codesign',
): Promise<boolean> {
  // El ejecutable vive dos carpetas adentro de la aplicación.
  const aplicacion = dirname(dirname(dirname(ejecutable)));
  const hijo = lanzar(codesign, ['-dv', '--verbose=2', aplicacion], {
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  try {
    const salidas = Promise.all([text(hijo.stdout!), text(hijo.stderr!)]);
    const dicho = await aLoMas(LIMITE, salidas);
    return dicho?.join('\n').includes('Authority=Developer ID Application') ?? false;
  } catch {
    return false;
  } finally {
    terminar(hijo, 'SIGKILL');
  }
}
