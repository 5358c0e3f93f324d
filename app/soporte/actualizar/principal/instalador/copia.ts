// Una copia instalada: en `versiones/`, cada una completa en su carpeta; `version.json` dice cuál se abre, y
// `abrir.mjs` (aquí, `arranque.mjs`) la abre. Una versión toma su nombre cuando ya está entera.
import { randomBytes } from 'node:crypto';
import { existsSync, statSync } from 'node:fs';
import { mkdir, readdir, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import {
  escribirEntero,
  escribirEnteroYa,
  leerJson,
  leerJsonYa,
  mover,
} from '../../../../cimientos/nucleo/principal/archivos.ts';
import { INCOMPLETA, SIN_LUGAR } from '../../comun/registros.ts';
import { comparar } from '../../comun/versiones.ts';
import { codigoDelError } from '../errores.ts';
import { fallar } from './fallar.ts';
import { desempacar, type Lista } from './paquete.ts';

export const ARRANQUE = 'abrir.mjs';
/** Lo que una versión puede seguir abierta después de que llegó la siguiente. */
const EN_USO = 7 * 24 * 3_600_000;

/** Lo que dice `version.json`. También lo lee y lo cambia `arranque.mjs`. */
export interface Cual {
  abre?: string;
  /** A la que se regresa si la nueva no llega a abrir su ventana. */
  antes?: string;
  /** Cuántas veces se ha querido abrir la nueva; sin él, ya abrió bien. */
  estreno?: number;
  /** El proceso que la está abriendo por primera vez. */
  quien?: number;
  /** La última que no abrió, cuántas veces y por qué. */
  fallo?: { version: string; veces: number; porque: string };
}

export type Copia = ReturnType<typeof crearCopia>;

/** La copia de la que es esa versión, o null si no es de ninguna. */
export function copiaDe(recursos: string): Copia | null {
  const versiones = dirname(recursos);
  const carpeta = dirname(versiones);
  const es = basename(versiones) === 'versiones' && existsSync(join(carpeta, ARRANQUE));
  return es ? crearCopia(carpeta) : null;
}

export function crearCopia(carpeta: string) {
  const cual = join(carpeta, 'version.json');
  /** Lo que todavía no es nada: se puede borrar siempre. */
  const provisional = join(carpeta, 'provisional');
  const lugarDe = (version: string) => join(carpeta, 'versiones', version);
  const apartado = (version: string) =>
    join(provisional, `${version}.${randomBytes(4).toString('hex')}`);

  const formaDe = (leido: unknown): Cual => (esRegistro(leido) ? leido : {});
  const leer = () => formaDe(leerJsonYa(cual));

  /** Está, es la de ese paquete y no le falta nada. */
  function tiene(version: string, sha512?: string): boolean {
    const contenido = leerJsonYa(join(lugarDe(version), 'contenido.json')) as {
      sha512?: string;
      archivos?: Lista;
    } | null;
    if (!contenido?.archivos || (sha512 && contenido.sha512 !== sha512)) return false;
    return Object.entries(contenido.archivos).every(
      ([ruta, medida]) =>
        statSync(join(lugarDe(version), ruta), { throwIfNoEntry: false })?.size === medida,
    );
  }

  /** La quita de un solo paso: nunca queda una a medias con su nombre. */
  async function quitar(version: string): Promise<void> {
    if (!existsSync(lugarDe(version))) return;
    const aparte = apartado(version);
    await mkdir(provisional, { recursive: true });
    await mover(lugarDe(version), aparte);
    await rm(aparte, { recursive: true, force: true });
  }

  return {
    carpeta,
    provisional,
    leer,
    tiene,

    /** Del paquete ya revisado; queda completa en su lugar, o no queda. */
    async agregar(version: string, paquete: Uint8Array, sha512: string): Promise<void> {
      const aparte = apartado(version);
      try {
        const archivos = await desempacar(paquete, aparte);
        const suya = await leerJson(join(aparte, 'package.json'));
        if (!esRegistro(suya) || suya.version !== version)
          fallar('ERR_UPDATER_BAD_PACKAGE', `El paquete no trae la versión ${version}`);
        await escribirEntero(join(aparte, 'contenido.json'), JSON.stringify({ sha512, archivos }));
        await quitar(version);
        await mkdir(dirname(lugarDe(version)), { recursive: true });
        await mover(aparte, lugarDe(version));
      } catch (error) {
        // Los archivos que se escribían junto al que falló pueden seguir llegando.
        await rm(aparte, { recursive: true, force: true, maxRetries: 5 });
        throw error;
      }
    },

    /** La que está donde esta persona no puede escribir la renueva quien la puso ahí. */
    async sePuedeCambiar(): Promise<boolean> {
      const prueba = join(provisional, `prueba.${process.pid}`);
      try {
        await mkdir(provisional, { recursive: true });
        await writeFile(prueba, '');
        await rm(prueba);
        return true;
      } catch (error) {
        return codigoDelError(error) === SIN_LUGAR;
      }
    },

    /** De aquí en adelante se abre ésa; si no llega a abrir, se regresa a `antes`. Contesta si cambió algo. */
    abrirCon(version: string, antes: string): boolean {
      const { abre, fallo } = leer();
      // Otra persona de la compu pudo poner una más nueva.
      if (abre === version || (comparar(abre, version) === 1 && tiene(abre!))) return false;
      if (!tiene(version)) fallar(INCOMPLETA, `A la versión ${version} le faltan archivos`);
      const nuevo: Cual = { abre: version, antes, estreno: 0, ...(fallo && { fallo }) };
      escribirEnteroYa(cual, JSON.stringify(nuevo));
      return true;
    },

    /**
     * Ésa abrió bien: se queda, con la de antes por si acaso. Las más viejas se van cuando ya nadie debe estar en
     * ellas: ni otra persona de la compu ni un papel que siguió al salir.
     */
    async abrioBien(version: string): Promise<void> {
      // Quien la abrió por primera vez está esperando saberlo, diga lo que diga ahora `version.json`: si no, la
      // cerraría creyendo que no abrió.
      process.send?.('abrió');
      const { abre, antes, estreno } = leer();
      if (abre === version && estreno !== undefined)
        await escribirEntero(cual, JSON.stringify({ abre, antes }));
      const llego = antes && statSync(lugarDe(antes), { throwIfNoEntry: false })?.mtimeMs;
      if (llego && llego > Date.now() - EN_USO) return;
      for (const una of await readdir(join(carpeta, 'versiones')))
        if (una !== antes && una !== abre && comparar(una, version) === -1) await quitar(una);
    },
  };
}
