// Pasar la aplicación a la carpeta Aplicaciones de la Mac y volverla a abrir desde ahí. La que ya
// estuviera va a la Papelera, y ninguna se quita hasta que la nueva está entera.
import { spawn } from 'node:child_process';
import { renameSync } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import type { Correr } from './sondas.ts';

export const APLICACIONES = '/Applications';

/** La carpeta `.app` desde la que corre, o null si no corre desde una. */
export function paqueteDe({
  plataforma,
  instalada,
  recursos,
}: Pick<Sistema, 'plataforma' | 'instalada' | 'recursos'>): string | null {
  if (plataforma !== 'darwin' || !instalada) return null;
  return /^.*?\.app(?=\/)/.exec(recursos)?.[0] ?? null;
}

export interface ComoSalir {
  /** Pregunta si algo se perdería al salir. */
  confirmarSalida(): Promise<boolean>;
  /** Sale sin volver a preguntar. */
  salirYa(): unknown;
}

interface Piezas {
  sistema: Sistema;
  correr: Correr;
  salida: ComoSalir;
  aplicaciones?: string;
  /** Lo último que corre este proceso. */
  alAcabar?: (f: () => void) => unknown;
}

const COPIAR = 5 * 60_000;

const ABIERTA =
  'No se pudo mover: cierra la otra Varemo que está abierta (la de Aplicaciones) y vuelve a intentarlo.';
const SIN_COPIAR =
  'No se pudo mover a Aplicaciones: puede faltar espacio en el disco, o el permiso de quien administra tu Mac.';

export function crearMover(piezas: Piezas) {
  const { sistema, correr, salida, aplicaciones = APLICACIONES } = piezas;
  const { alAcabar = f => process.once('exit', f) } = piezas;
  const papelera = (nombre: string) =>
    join(sistema.casa, '.Trash', nombre.replace(/\.app$/, ` ${Date.now()}.app`));

  async function estaAbierta(destino: string): Promise<boolean> {
    const { codigo, salida } = await correr('/bin/ps', ['-axo', 'comm='], 10_000);
    return codigo !== 0 || salida.split('\n').some(uno => uno.trim().startsWith(`${destino}/`));
  }

  async function ponerEn(destino: string, suya: string): Promise<void> {
    const nueva = `${destino}.nueva`;
    try {
      await rm(nueva, { recursive: true, force: true });
      const copiada = await correr('/usr/bin/ditto', [suya, nueva], COPIAR);
      if (copiada.codigo !== 0) throw new Error('No se copió.');
      await rename(destino, papelera(basename(destino))).catch((error: NodeJS.ErrnoException) => {
        if (error.code !== 'ENOENT') throw error;
      });
      await rename(nueva, destino);
    } catch (error) {
      await rm(nueva, { recursive: true, force: true }).catch(() => {});
      throw error;
    }
  }

  return async (): Promise<{ ok: true } | { error: string }> => {
    const suya = paqueteDe(sistema);
    if (!suya) return { error: 'Aquí no se mueve.' };
    const destino = join(aplicaciones, basename(suya));
    if (destino === suya || !(await salida.confirmarSalida())) return { error: 'No se movió.' };
    if (await estaAbierta(destino)) return { error: ABIERTA };
    try {
      await ponerEn(destino, suya);
    } catch {
      return { error: SIN_COPIAR };
    }
    alAcabar(() => {
      try {
        renameSync(suya, papelera(basename(suya)));
      } catch {
        // Desde la descarga no se puede quitar: ahí se queda.
      }
      spawn('/usr/bin/open', ['-n', destino], { detached: true, stdio: 'ignore' }).unref();
    });
    // Primero se contesta: la página ya no estará.
    setTimeout(salida.salirYa, 200);
    return { ok: true };
  };
}
