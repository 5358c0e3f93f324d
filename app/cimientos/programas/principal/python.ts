// Con qué Python corren los programas del plugin.
import { statSync } from 'node:fs';
import { posix, win32 } from 'node:path';

export const PYTHON_MAYOR = '3.14';
/** Donde lo deja el instalador del proyecto Python en la Mac. */
export const PYTHON_MAC = `/Library/Frameworks/Python.framework/Versions/${PYTHON_MAYOR}/bin/python${PYTHON_MAYOR}`;
/** Donde Homebrew deja sus programas. */
const PROGRAMAS_MAC = ['/opt/homebrew/bin', '/usr/local/bin'];

export interface PythonElegido {
  ruta: string;
  /** Es el que trae la aplicación. */
  adentro: boolean;
}

export function esArchivo(ruta: string): boolean {
  try {
    return statSync(ruta).isFile();
  } catch {
    return false;
  }
}

const carpetas = (ruta: string, separador: string) => ruta.split(separador).filter(Boolean);

/** Sólo sirven los de la serie 3.14: un `python3` a secas puede ser cualquiera. */
export function elegirPython({
  plataforma,
  adentro,
  ruta,
  forzado,
}: {
  plataforma: NodeJS.Platform;
  /** El que trae la aplicación, si trae. */
  adentro: string | null;
  /** El camino de búsqueda de programas. */
  ruta: string;
  forzado: string;
}): PythonElegido | null {
  if (forzado) return esArchivo(forzado) ? { ruta: forzado, adentro: false } : null;
  if (plataforma === 'win32') {
    const candidatos = carpetas(ruta, ';').map(carpeta => win32.join(carpeta, 'python.exe'));
    return { ruta: candidatos.find(esArchivo) ?? 'python.exe', adentro: false };
  }
  if (adentro && esArchivo(adentro)) return { ruta: adentro, adentro: true };
  const nombre = `python${PYTHON_MAYOR}`;
  const hallado = [
    PYTHON_MAC,
    ...PROGRAMAS_MAC.map(carpeta => `${carpeta}/${nombre}`),
    ...carpetas(ruta, ':').map(carpeta => posix.join(carpeta, nombre)),
  ].find(esArchivo);
  return hallado ? { ruta: hallado, adentro: false } : null;
}

/** El camino de búsqueda con los programas de Homebrew: el Finder abre las aplicaciones sin ellos. */
export function conProgramas(ruta: string): string {
  return [...new Set([...carpetas(ruta, ':'), ...PROGRAMAS_MAC])].join(':');
}
