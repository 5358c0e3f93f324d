// Lo que comparten las herramientas: dónde está el proyecto y cómo correr un programa.
import { spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

export const RAIZ = dirname(dirname(fileURLToPath(import.meta.url)));
export const en = (...partes) => join(RAIZ, ...partes);

/** Ese módulo es el que se pidió correr, no uno que otro usa. */
export const seCorrio = modulo => modulo === pathToFileURL(process.argv[1] ?? '').href;

/** Con lo que se detiene lo que corre en una terminal. */
export const DETIENEN = ['SIGINT', 'SIGTERM', 'SIGHUP'];

/** Corre un programa con la salida a la vista y contesta su código. Si detienen a quien lo corre, se detiene él. */
export function correr(programa, args = [], opciones = {}) {
  return new Promise((bien, mal) => {
    const hijo = spawn(programa, args, { cwd: RAIZ, stdio: 'inherit', ...opciones });
    const detener = senal => hijo.kill(senal);
    for (const senal of DETIENEN) process.on(senal, detener);
    hijo.on('error', mal);
    hijo.on('close', codigo => {
      for (const senal of DETIENEN) process.off(senal, detener);
      bien(codigo ?? 1);
    });
  });
}

/**
 * En Linux, los programas del plugin toman su memoria en pedazos de 2 MB. De a 4 KB, como siempre, a una compu virtual
 * dársela le cuesta más de la tercera parte de lo que trabajan, y una revisión corre miles.
 */
const MEMORIA_POR_MAYOR = {
  PYTHONMALLOC: 'malloc',
  GLIBC_TUNABLES: 'glibc.malloc.hugetlb=1:glibc.malloc.top_pad=16777216',
};

/** Lo que una revisión le da a todo lo que abre. Lo temporal queda en una carpeta que se va con ella, aunque la maten. */
export function conEntornoPropio() {
  if (process.platform === 'win32') return;
  Object.assign(process.env, MEMORIA_POR_MAYOR);
  // Su nombre es corto porque ahí van los enchufes del navegador, que no admiten rutas largas.
  const carpeta = mkdtempSync(join(tmpdir(), 'v-'));
  process.env.TMPDIR = carpeta;
  // Su entrada se cierra cuando esta revisión ya no está. Quien tarde en acabar puede dejar algo más.
  const limpiar = 'cat; for vez in 1 2 3 4 5; do rm -rf "$0"; sleep 1; done';
  const aparte = { detached: true, stdio: ['pipe', 'ignore', 'ignore'] };
  const limpieza = spawn('/bin/sh', ['-c', limpiar, carpeta], aparte);
  limpieza.unref();
  limpieza.stdin.unref();
}

/** Termina con una frase para la persona, sin rastro de errores. */
export function terminar(frase, codigo = 1) {
  console.error(frase);
  process.exit(codigo);
}
