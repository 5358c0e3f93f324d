// Archivos que sólo crecen, un renglón de JSON tras otro: cómo se les agrega sin perder ninguno y
// cómo se leen desde el final, para que uno muy largo no pese más que uno corto.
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
const TROZO = 64 * 1024;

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

/** Los renglones con algo escrito, del último al primero. */
export function* desdeElFinal(ruta: string): Generator<string> {
  const archivo = openSync(ruta, 'r');
  try {
    /** El renglón al que todavía le falta su principio. */
    let cola: Buffer[] = [];
    for (let hasta = fstatSync(archivo).size; hasta > 0; hasta -= TROZO) {
      const trozo = Buffer.alloc(Math.min(TROZO, hasta));
      readSync(archivo, trozo, 0, trozo.length, hasta - trozo.length);
      let fin = trozo.length;
      while (fin > 0) {
        const salto = trozo.lastIndexOf(SALTO, fin - 1);
        if (salto < 0) break;
        const renglon = Buffer.concat([trozo.subarray(salto + 1, fin), ...cola]);
        cola = [];
        if (renglon.length > 0) yield renglon.toString('utf8');
        fin = salto;
      }
      if (fin > 0) cola.unshift(trozo.subarray(0, fin));
    }
    if (cola.length > 0) yield Buffer.concat(cola).toString('utf8');
  } finally {
    closeSync(archivo);
  }
}
