// Las llaves con que esta compu sella lo que decide una persona. La de un despacho sale de la suya; sin nube
// es una al azar. Ninguna sesión del asistente alcanza su archivo.
import { createHmac, randomBytes } from 'node:crypto';
import { linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { FallaDeCarpeta } from '../../carpetas/principal/fallas.ts';
import { partes } from '../../nube/principal/config.ts';
import { textos } from '../../nucleo/comun/formas.ts';
import { escribirEnteroYa } from '../../nucleo/principal/archivos.ts';

const PARA_SELLAR = 'varemo:sello';
const PRIVADO = 0o600;

const ILEGIBLES =
  'Esta compu no puede leer la llave con que reconoce lo que ya se aprobó: pide ayuda en soporte.';

interface Piezas {
  casaVaremo: () => string;
  entorno: NodeJS.ProcessEnv;
  configNube: () => Promise<{ licencia: string } | null>;
}

interface Guardadas {
  llaves: string[];
  /** Alguna es de un despacho: aquí ya nadie decide sin su cuenta, aunque falte `nube.json`. */
  despacho: boolean;
}

/** Lo que dice el archivo, o null si no está. Uno que no se entiende es una falla: no se empieza de nuevo. */
function leer(archivo: string): Guardadas | null {
  try {
    const { llaves, despacho } = JSON.parse(readFileSync(archivo, 'utf8'));
    const suyas = textos(llaves);
    if (suyas.length === 0) throw new Error('no hay ninguna');
    return { llaves: suyas, despacho: despacho === true };
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw new FallaDeCarpeta(ILEGIBLES, (error as Error).message);
  }
}

/** Aparece completo o no aparece, y si otro lo creó antes vale el suyo. */
function estrenar(archivo: string, nuevas: Guardadas): Guardadas {
  const antes = `${archivo}.${process.pid}.tmp`;
  mkdirSync(dirname(archivo), { recursive: true, mode: 0o700 });
  try {
    writeFileSync(antes, JSON.stringify(nuevas), { mode: PRIVADO, flush: true });
    linkSync(antes, archivo);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
  } finally {
    rmSync(antes, { force: true });
  }
  return leer(archivo) ?? nuevas;
}

export function crearLlaves({ casaVaremo, entorno, configNube }: Piezas) {
  const archivo = () => entorno.VAREMO_SELLOS || join(casaVaremo(), 'sellos.json');

  /** La de hoy primero; con las de antes se reconoce lo que ya estaba sellado. */
  async function llaves(): Promise<string[]> {
    const config = await configNube();
    const deHoy =
      config && createHmac('sha256', partes(config.licencia)[1]).update(PARA_SELLAR).digest('hex');
    const nueva = deHoy ?? randomBytes(32).toString('hex');
    const { llaves: suyas, despacho } =
      leer(archivo()) ?? estrenar(archivo(), { llaves: [nueva], despacho: deHoy !== null });
    if (!deHoy || (suyas[0] === deHoy && despacho)) return suyas;
    const todas = [deHoy, ...suyas.filter(una => una !== deHoy)];
    const quedan: Guardadas = { llaves: todas, despacho: true };
    escribirEnteroYa(archivo(), JSON.stringify(quedan), { modo: PRIVADO });
    return todas;
  }

  return { llaves, esDeUnDespacho: () => leer(archivo())?.despacho === true };
}
