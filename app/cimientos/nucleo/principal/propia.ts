// Una carpeta con nombre conocido dentro de la temporal del sistema, donde en Linux escribe cualquiera.
import { chmodSync, lstatSync, mkdirSync } from 'node:fs';

/** La hace para que sólo su dueño la abra; falla si otra cuenta dejó ahí una suya o una liga. */
export function carpetaPropia(ruta: string): void {
  mkdirSync(ruta, { recursive: true, mode: 0o700 });
  const datos = lstatSync(ruta);
  if (!datos.isDirectory() || (process.getuid && datos.uid !== process.getuid()))
    throw new Error('La carpeta temporal de Varemo es de otra cuenta de esta compu.');
  chmodSync(ruta, 0o700);
}
