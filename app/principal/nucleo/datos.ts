// Dónde guarda la aplicación lo suyo cuando su carpeta de datos no se deja escribir: la ventana abre
// igual, y lo dice.
import { createHash } from 'node:crypto';
import { copyFileSync, existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { carpetaPropia } from './propia.ts';

export interface LugarDeDatos {
  datos: string;
  /** Por qué no se puede guardar ahí, en una frase; null si se puede. */
  sinDatos: string | null;
}

const LLENO =
  'El disco de esta compu está lleno: lo que cambies no se puede guardar hasta que haya espacio.';
const noDeja = (datos: string) =>
  `Varemo no puede guardar en esta compu: lo que cambies en tu lista y en tus ajustes se olvida al apagarla. Pide permiso para escribir en ${datos}`;

/** Lo chico que sí se alcance a leer: su lista de auditorías, su apariencia. */
function llevar(de: string, a: string): void {
  try {
    for (const nombre of readdirSync(de).filter(uno => uno.endsWith('.json')))
      if (!existsSync(join(a, nombre))) copyFileSync(join(de, nombre), join(a, nombre));
  } catch {
    // Sin eso también se puede trabajar.
  }
}

export function lugarDeDatos(datos: string): LugarDeDatos {
  const prueba = join(datos, `.prueba-${process.pid}`);
  try {
    // Las demás cuentas de la compu no entran: aquí queda lo que la persona escribió de sus clientes.
    mkdirSync(datos, { recursive: true, mode: 0o700 });
    writeFileSync(prueba, 'x');
    rmSync(prueba);
    return { datos, sinDatos: null };
  } catch (error) {
    // Con el disco lleno puede haber otra aplicación abierta: si ésta se fuera a otra carpeta, no la vería.
    if ((error as NodeJS.ErrnoException).code === 'ENOSPC') {
      rmSync(prueba, { force: true });
      return { datos, sinDatos: LLENO };
    }
  }
  // Siempre la misma, para que la segunda que se abra encuentre a la primera.
  const huella = createHash('sha256').update(datos).digest('hex').slice(0, 12);
  const otra = join(tmpdir(), `varemo-datos-${huella}`);
  carpetaPropia(otra);
  llevar(datos, otra);
  return { datos: otra, sinDatos: noDeja(datos) };
}
