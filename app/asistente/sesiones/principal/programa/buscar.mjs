// Dónde está Claude Code en esta compu. Es JavaScript suelto porque también lo usa `npm start`, antes
// de que haya con qué traducir TypeScript.
import { statSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/**
 * Donde no se puede mirar, no está: el camino de búsqueda puede traer la carpeta de otra cuenta.
 * @param {string} ruta
 */
function esArchivo(ruta) {
  try {
    return statSync(ruta).isFile();
  } catch {
    return false;
  }
}

/**
 * El programa, o null: el que diga VAREMO_CLAUDE, el de su instalador o el del camino de búsqueda.
 * @param {{ entorno: NodeJS.ProcessEnv, casa: string, plataforma: string }} compu
 * @returns {string | null}
 */
export function buscarClaude({ entorno, casa, plataforma }) {
  if (entorno.VAREMO_CLAUDE) return entorno.VAREMO_CLAUDE;
  const exe = plataforma === 'win32' ? 'claude.exe' : 'claude';
  const candidatos = [
    join(casa, '.local', 'bin', exe),
    '/opt/homebrew/bin/claude',
    '/usr/local/bin/claude',
    ...(entorno.PATH ?? '')
      .split(delimiter)
      .filter(Boolean)
      .map(carpeta => join(carpeta, exe)),
  ];
  return candidatos.find(esArchivo) ?? null;
}
