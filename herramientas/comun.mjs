// Lo que comparten las herramientas: dónde está el proyecto y cómo correr un programa.
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

export const RAIZ = dirname(dirname(fileURLToPath(import.meta.url)));
export const en = (...partes) => join(RAIZ, ...partes);

/** Ese módulo es el que se pidió correr, no uno que otro usa. */
export const seCorrio = modulo => modulo === pathToFileURL(process.argv[1] ?? '').href;

const corriendo = new Set();

/** Corre un programa con la salida a la vista y contesta su código. */
export function correr(programa, args = [], opciones = {}) {
  return new Promise((bien, mal) => {
    const hijo = spawn(programa, args, { cwd: RAIZ, stdio: 'inherit', ...opciones });
    corriendo.add(hijo);
    hijo.on('error', mal);
    hijo.on('close', codigo => {
      corriendo.delete(hijo);
      bien(codigo ?? 1);
    });
  });
}

/** Lo temporal de una revisión queda en una carpeta que se va con ella, también si alguien la detiene. */
export function conTemporalPropio() {
  // Su nombre es corto porque ahí van los enchufes del navegador, que no admiten rutas largas.
  process.env.TMPDIR = mkdtempSync(join(tmpdir(), 'v-'));
  process.on('exit', () =>
    rmSync(process.env.TMPDIR, { recursive: true, force: true, maxRetries: 20 }),
  );
  for (const senal of ['SIGINT', 'SIGTERM', 'SIGHUP'])
    process.on(senal, () => {
      if (corriendo.size === 0) process.exit(1);
      for (const hijo of corriendo) hijo.kill(senal);
    });
}

/** Termina con una frase para la persona, sin rastro de errores. */
export function terminar(frase, codigo = 1) {
  console.error(frase);
  process.exit(codigo);
}
