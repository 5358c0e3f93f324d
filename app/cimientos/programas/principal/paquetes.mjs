// El Python de una copia de desarrollo: el primero de la compu que ya tiene los paquetes del plugin.
import { existsSync, readdirSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';

const PAQUETES = ['openpyxl', 'docx'];

/** @param {string} carpeta */
const adentro = carpeta => {
  try {
    return readdirSync(carpeta);
  } catch {
    return [];
  }
};

/** @param {string} ruta */
const esArchivo = ruta => {
  try {
    return statSync(ruta).isFile();
  } catch {
    // En el camino puede haber una carpeta de otra cuenta.
    return false;
  }
};

/** Mira si están sus carpetas: preguntárselo a Python tardaría más que abrir la aplicación. */
/** @param {string} python */
function traePaquetes(python) {
  const biblioteca = join(dirname(dirname(python)), 'lib');
  return adentro(biblioteca)
    .filter(nombre => nombre.startsWith('python3'))
    .flatMap(nombre => ['site-packages', 'dist-packages'].map(p => join(biblioteca, nombre, p)))
    .some(carpeta => PAQUETES.every(paquete => existsSync(join(carpeta, paquete))));
}

/**
 * Cada `python3` del camino de búsqueda, y el que tiene los paquetes, si alguno.
 * @param {string} ruta
 */
export function buscarPython(ruta) {
  const hallados = ruta
    .split(':')
    .filter(Boolean)
    .map(carpeta => join(carpeta, 'python3'))
    .filter(esArchivo);
  return { primero: hallados[0] ?? null, completo: hallados.find(traePaquetes) ?? null };
}
