// Lo que comparten las escenas para preparar y recoger lo suyo, y para medir los textos del panel.
import { execFile } from 'node:child_process';
import { rm } from 'node:fs/promises';
import type { Linux } from '../app/cimientos/linux/principal/tipos.ts';
import { decir, mensajeDe } from './decir.ts';

/** Una liga inventada de la carpeta donde un cliente sube lo suyo. */
export const LIGA_EJEMPLO =
  'https://despachoejemplo-my.sharepoint.com/:f:/g/personal/laura_medina_ejemplo/Ek3PqR7sTu?e=a1B2';

/** Quita un archivo o una carpeta temporal. Nunca detiene la corrida: si no se puede, lo dice. */
export async function quitarDeFoto(ruta?: string | null): Promise<void> {
  if (!ruta) return;
  try {
    // En Windows, un archivo que el antivirus todavía tiene abierto se suelta en un momento.
    await rm(ruta, { recursive: true, force: true, maxRetries: 6, retryDelay: 250 });
  } catch (error) {
    const motivo = (error as NodeJS.ErrnoException).code ?? mensajeDe(error);
    decir(`[foto-temporal] no se pudo quitar ${ruta}: ${motivo}`);
  }
}

export interface OpcionesPython {
  cwd?: string;
  env?: NodeJS.ProcessEnv;
  /** Lo que el programa lee por su entrada. */
  input?: string;
  /** En milisegundos. */
  timeout?: number;
}

/** Corre un programa de Python y contesta lo que dijo; falla si él falla. En Windows corre en Linux. */
export function pythonDeFoto(
  linux: Pick<Linux, 'activo' | 'orden' | 'salidaAWindows'>,
  args: readonly string[],
  { cwd, env = process.env, input = '', timeout = 0 }: OpcionesPython = {},
): Promise<string> {
  const dentro = linux.activo();
  const [programa, orden, { entorno }] = dentro
    ? linux.orden('python3', args, { cwd, entorno: env })
    : (['python3', [...args], { entorno: env }] as const);
  const opciones = { env: entorno, timeout, ...(!dentro && cwd && { cwd }) };
  return new Promise((bien, mal) => {
    const hijo = execFile(programa, orden, opciones, (error, salida) => {
      if (error) mal(error);
      else bien(dentro ? linux.salidaAWindows(salida) : salida);
    });
    hijo.stdin?.on('error', () => {}).end(input);
  });
}

/** Los textos largos del panel sin su “Ver más”, y los que se salen de su caja. */
export const largosSinCortar = 'fotografo.largosSinCortar()';
export const seSaleDeSuCaja = 'fotografo.seSaleDeSuCaja()';
