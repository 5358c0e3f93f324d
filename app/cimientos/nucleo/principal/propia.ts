// La carpeta de una persona dentro de la temporal del sistema, donde en Linux y en una Mac escribe cualquiera.
import { chmodSync, lstatSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';

const CUANTAS = 50;

/** Ni de otra cuenta ni una liga; y nadie más la abre. */
function esSuya(ruta: string): boolean {
  const datos = lstatSync(ruta, { throwIfNoEntry: false });
  if (!datos?.isDirectory() || (process.getuid && datos.uid !== process.getuid())) return false;
  if (process.getuid && datos.mode & 0o077) chmodSync(ruta, 0o700);
  return true;
}

function hacer(ruta: string): boolean {
  try {
    mkdirSync(ruta, { mode: 0o700 });
  } catch {
    // Ya hay algo: puede ser la que apenas hizo otro programa de la misma persona.
  }
  return esSuya(ruta);
}

/**
 * Donde se encuentran los programas de una persona. Si otra cuenta se quedó con su nombre, es la que sigue; los del
 * plugin la hallan igual (`plugin/cimientos/temporal.py`).
 */
export function carpetaDeLaPersona(casa: string): string {
  const suyo = join(casa, `varemo-${process.getuid?.() ?? 'w'}`);
  const posibles = [suyo, ...Array.from({ length: CUANTAS - 1 }, (_, n) => `${suyo}-${n + 1}`)];
  const suya = posibles.find(esSuya) ?? posibles.find(hacer);
  if (!suya)
    throw new Error('Otra cuenta de esta compu no deja hacer la carpeta temporal de Varemo.');
  return suya;
}
