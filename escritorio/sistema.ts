// Lo que se le pide al sistema sin pasar por el navegador.
import { spawn } from 'node:child_process';
import { dirname, win32 } from 'node:path';
import { pathToFileURL } from 'node:url';
import { rutaDePowerShell } from './powershell.ts';

/** El que no pudo abrir algo acaba antes. */
const ABRIO = 5000;

/** Corre un programa suelto y contesta si acabó bien, o si sigue: sin escritorio, `xdg-open` acaba al cerrar lo que abrió. */
const corre = (programa: string, args: string[], entorno: NodeJS.ProcessEnv = {}) =>
  new Promise<boolean>(listo => {
    const hijo = spawn(programa, args, {
      stdio: 'ignore',
      windowsHide: true,
      env: { ...process.env, ...entorno },
    });
    hijo.once('error', () => listo(false));
    hijo.once('exit', codigo => listo(codigo === 0));
    if (process.platform === 'linux') setTimeout(listo, ABRIO, true).unref();
  });

/** Abre un archivo, una carpeta o una dirección con el programa que le toca. */
export function abrirConSuPrograma(que: string): Promise<boolean> {
  if (process.platform === 'darwin') return corre('open', ['--', que]);
  if (process.platform === 'win32')
    return corre(
      rutaDePowerShell(),
      ['-NoProfile', '-Command', 'Start-Process -FilePath $env:ABRIR'],
      { ABRIR: que },
    );
  return corre('xdg-open', [que]);
}

/**
 * El Explorador de Windows no llega a una ruta de 260 letras, y abriría cualquier otra carpeta: se
 * escoge la más cercana a la que sí llega.
 */
export function hastaDondeLlega(ruta: string): string {
  let cual = ruta;
  while (cual.length >= 260) cual = win32.dirname(cual);
  return cual;
}

/** Abre su carpeta con el archivo escogido: entre cientos de descargas no hay que buscarlo. */
export async function mostrarEnSuCarpeta(ruta: string): Promise<boolean> {
  if (process.platform === 'darwin') return corre('open', ['-R', ruta]);
  if (process.platform === 'win32')
    return corre(
      rutaDePowerShell(),
      [
        '-NoProfile',
        '-Command',
        `Start-Process explorer.exe -ArgumentList ('/select,"' + $env:MOSTRAR + '"')`,
      ],
      { MOSTRAR: hastaDondeLlega(ruta) },
    );
  const archivo = `array:string:${pathToFileURL(ruta).href.replaceAll(',', '%2C')}`;
  const aQuien = ['--session', '--print-reply', '--dest=org.freedesktop.FileManager1'];
  const que = ['/org/freedesktop/FileManager1', 'org.freedesktop.FileManager1.ShowItems'];
  // No todos los escritorios saben escoger uno.
  return (
    (await corre('dbus-send', [...aQuien, ...que, archivo, 'string:'])) ||
    abrirConSuPrograma(dirname(ruta))
  );
}

const VUELTA = 10_000;

/** Un reloj que se saltó un buen rato quiere decir que la compu estuvo dormida. */
export function alDespertar(f: () => void): void {
  let antes = Date.now();
  setInterval(() => {
    const ahora = Date.now();
    if (ahora - antes > VUELTA * 3) f();
    antes = ahora;
  }, VUELTA).unref();
}

/** El sistema pide a los programas que acaben al apagarse o al salir la persona de su cuenta. */
export function alApagarse(f: () => void): void {
  for (const senal of ['SIGTERM', 'SIGHUP'] as const) process.on(senal, f);
}

export function reabrirAlAcabar(): void {
  process.once('exit', () => {
    spawn(process.execPath, process.argv.slice(1), { detached: true, stdio: 'ignore' }).unref();
  });
}
