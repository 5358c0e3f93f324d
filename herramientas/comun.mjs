// Lo que comparten las herramientas: dónde está el proyecto y cómo correr un programa.
import { spawn } from 'node:child_process';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const RAIZ = dirname(dirname(fileURLToPath(import.meta.url)));
export const en = (...partes) => join(RAIZ, ...partes);

/** Corre un programa con la salida a la vista y contesta su código. */
export function correr(programa, args = [], opciones = {}) {
  return new Promise((bien, mal) => {
    const hijo = spawn(programa, args, { cwd: RAIZ, stdio: 'inherit', ...opciones });
    hijo.on('error', mal);
    hijo.on('close', codigo => bien(codigo ?? 1));
  });
}

/** Termina con una frase para la persona, sin rastro de errores. */
export function terminar(frase, codigo = 1) {
  console.error(frase);
  process.exit(codigo);
}
