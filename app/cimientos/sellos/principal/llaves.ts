// Las llaves con que esta compu sella lo que decide una persona. La de un despacho sale de la suya; sin nube
// es una al azar. Ninguna sesión del asistente alcanza su archivo.
import { createHmac, randomBytes } from 'node:crypto';
import { linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { partes } from '../../nube/principal/config.ts';
import { textos } from '../../nucleo/comun/formas.ts';
import { escribirEnteroYa } from '../../nucleo/principal/archivos.ts';

const PARA_SELLAR = 'varemo:sello';
const PRIVADO = 0o600;

interface Piezas {
  casaVaremo: () => string;
  entorno: NodeJS.ProcessEnv;
  configNube: () => Promise<{ licencia: string } | null>;
}

/** Lo que dice el archivo, o null si no está. Uno que no se entiende es una falla: no se empieza de nuevo. */
function leer(archivo: string): string[] | null {
  try {
    const suyas = textos(JSON.parse(readFileSync(archivo, 'utf8')).llaves);
    if (suyas.length === 0) throw new Error('No se entiende con qué se sellan las decisiones.');
    return suyas;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw error;
  }
}

/** Aparece completo o no aparece, y si otro lo creó antes vale el suyo. */
function estrenar(archivo: string, llave: string): string[] {
  const antes = `${archivo}.${process.pid}.tmp`;
  mkdirSync(dirname(archivo), { recursive: true, mode: 0o700 });
  try {
    writeFileSync(antes, JSON.stringify({ llaves: [llave] }), { mode: PRIVADO, flush: true });
    linkSync(antes, archivo);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
  } finally {
    rmSync(antes, { force: true });
  }
  return leer(archivo) ?? [llave];
}

export function crearLlaves({ casaVaremo, entorno, configNube }: Piezas) {
  const archivo = () => entorno.VAREMO_SELLOS || join(casaVaremo(), 'sellos.json');

  /** La de hoy primero; con las de antes se reconoce lo que ya estaba sellado. */
  return async function llaves(): Promise<string[]> {
    const config = await configNube();
    const deHoy =
      config && createHmac('sha256', partes(config.licencia)[1]).update(PARA_SELLAR).digest('hex');
    const suyas = leer(archivo()) ?? estrenar(archivo(), deHoy ?? randomBytes(32).toString('hex'));
    if (!deHoy || suyas[0] === deHoy) return suyas;
    const todas = [deHoy, ...suyas.filter(una => una !== deHoy)];
    escribirEnteroYa(archivo(), JSON.stringify({ llaves: todas }), { modo: PRIVADO });
    return todas;
  };
}
