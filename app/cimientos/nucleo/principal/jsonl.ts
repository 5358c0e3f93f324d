// Archivos que sólo crecen, un renglón de JSON tras otro: cómo se les agrega sin perder ninguno.
import {
  closeSync,
  fdatasyncSync,
  fstatSync,
  ftruncateSync,
  openSync,
  readSync,
  writeFileSync,
} from 'node:fs';

const SALTO = 0x0a;

/** Agrega un renglón por valor. Si no caben, falla y el archivo queda como estaba. */
export function agregarYa(ruta: string, valores: readonly unknown[]): void {
  const archivo = openSync(ruta, 'a+');
  const { size } = fstatSync(archivo);
  try {
    const ultimo = Buffer.alloc(1, SALTO);
    if (size > 0) readSync(archivo, ultimo, 0, 1, size - 1);
    // Un renglón que la compu dejó a medias al apagarse no se lleva al que sigue.
    const antes = ultimo[0] === SALTO ? '' : '\n';
    writeFileSync(archivo, antes + valores.map(valor => `${JSON.stringify(valor)}\n`).join(''));
    fdatasyncSync(archivo);
  } catch (error) {
    try {
      ftruncateSync(archivo, size);
    } catch {
      // Lo que quedó a medias se salta al leer.
    }
    throw error;
  } finally {
    closeSync(archivo);
  }
}
