// Dónde guarda la aplicación lo suyo cuando su carpeta de datos no se deja escribir: la ventana abre
// igual, y lo dice.
import { createHash } from 'node:crypto';
import { copyFileSync, existsSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { quitarSiSePuede } from './archivos.ts';
import { carpetaDeLaPersona } from './propia.ts';

export interface LugarDeDatos {
  datos: string;
  /** Por qué no se puede guardar ahí ahora, en una frase; null si se puede. */
  sinDatos(): string | null;
  /** Sin nada de espacio tampoco abre la ventana: es lo que hay que decir, y no que falló el navegador. */
  sinEspacio(): string | null;
  /** Dónde guarda lo suyo el navegador de la ventana, que sin espacio no abre bien. */
  ventana: string;
}

const LLENO =
  'El disco de esta compu está lleno: lo que cambies no se puede guardar hasta que haya espacio.';
const SIN_ESPACIO =
  'El disco de esta compu está lleno, y así Varemo no puede abrir: libera espacio y ábrelo otra vez.';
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

/**
 * Siempre la misma, para que la segunda aplicación que se abra encuentre a la primera. Null si tampoco se puede: en casi
 * toda compu lo temporal está en el mismo disco.
 */
function otraPara(datos: string): string | null {
  const huella = createHash('sha256').update(datos).digest('hex').slice(0, 12);
  try {
    const otra = join(carpetaDeLaPersona(tmpdir()), `datos-${huella}`);
    mkdirSync(otra, { recursive: true, mode: 0o700 });
    return otra;
  } catch {
    return null;
  }
}

/** El código de lo que impide escribir ahí, o null. */
function loQueImpide(datos: string): string | null {
  const prueba = join(datos, `.prueba-${process.pid}`);
  try {
    // Las demás cuentas de la compu no entran: aquí queda lo que la persona escribió de sus clientes.
    mkdirSync(datos, { recursive: true, mode: 0o700 });
    writeFileSync(prueba, 'x');
    return null;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code ?? 'ERROR';
  } finally {
    quitarSiSePuede(prueba);
  }
}

export function lugarDeDatos(datos: string): LugarDeDatos {
  const impide = loQueImpide(datos);
  const sinEspacio = () => (loQueImpide(datos) === 'ENOSPC' ? SIN_ESPACIO : null);
  // Al abrir había lugar; se puede llenar mientras se trabaja.
  const seLleno = () => (loQueImpide(datos) === 'ENOSPC' ? LLENO : null);
  if (!impide) return { datos, sinDatos: seLleno, sinEspacio, ventana: datos };
  const otra = otraPara(datos);
  // Con el disco lleno puede haber otra aplicación abierta: si ésta se fuera a otra carpeta, no la vería.
  if (impide === 'ENOSPC')
    return {
      datos,
      sinDatos: () => loQueImpide(datos) && LLENO,
      sinEspacio,
      ventana: otra ?? datos,
    };
  if (!otra) return { datos, sinDatos: () => noDeja(datos), sinEspacio, ventana: datos };
  llevar(datos, otra);
  return { datos: otra, sinDatos: () => noDeja(datos), sinEspacio, ventana: otra };
}
