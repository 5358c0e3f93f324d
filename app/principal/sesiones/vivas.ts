// La cuenta de las sesiones que corren, en el disco. Si la aplicación se cierra de golpe, al volver a
// abrir se termina lo que haya quedado vivo y se borra lo que dejó.
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { esRegistro } from '../../comun/sesiones/eventos.ts';
import { escribirEnteroYa, leerJsonYa } from '../nucleo/archivos.ts';
import { correr } from './claude.ts';
import type { Equipo } from './equipo.ts';
import { huerfanas } from './limites.ts';
import { borrarRastro } from './rastro.ts';

export interface Anotada {
  trabajo: string;
  /** En Windows no lo hay: la sesión corre dentro de Linux y su número es de allá. */
  pid?: number;
  temporal?: string;
  /** La id que le dio Claude Code, para borrar su rastro. */
  sesion?: string;
}

// Del archivo sale una ruta que se va a borrar: sólo vale si es de las nuestras.
const TEMPORAL = /[\\/]tmp[\\/]varemo-\d+[\\/]c-[0-9a-f]{8}$/;

const existe = (pid: number): boolean => {
  try {
    process.kill(pid, 0);
    return true;
  } catch {
    return false;
  }
};

/** A él y a lo que haya abierto. */
const matar = (pid: number, senal: NodeJS.Signals) => {
  for (const quien of [-pid, pid])
    try {
      process.kill(quien, senal);
    } catch {
      // Ya no está.
    }
};

async function esperarQueAcabe(pid: number): Promise<void> {
  for (let vez = 0; vez < 20 && existe(pid); vez++) await new Promise(r => setTimeout(r, 100));
  if (existe(pid)) matar(pid, 'SIGKILL');
}

export function crearVivas(datos: string, equipo: Equipo, entorno: () => NodeJS.ProcessEnv) {
  const ruta = join(datos, 'sesiones_vivas.json');
  const leer = (): Anotada[] => {
    const lista = leerJsonYa(ruta);
    return Array.isArray(lista)
      ? lista.filter(v => esRegistro(v) && typeof v.trabajo === 'string')
      : [];
  };
  const escribir = (lista: readonly Anotada[]) => {
    try {
      escribirEnteroYa(ruta, JSON.stringify(lista));
    } catch {
      // Lo dirá el siguiente cambio.
    }
  };

  async function limpiar({ temporal, sesion }: Anotada): Promise<void> {
    if (sesion) await borrarRastro(entorno(), sesion, equipo);
    if (temporal && TEMPORAL.test(temporal))
      await rm(temporal, { recursive: true, force: true }).catch(() => {});
  }

  return {
    /** Empezó una sesión, o se supo algo más de ella. */
    anotar(trabajo: string, cambios: Omit<Anotada, 'trabajo'>): void {
      const lista = leer();
      const antes = cambios.pid === undefined ? lista.find(v => v.trabajo === trabajo) : undefined;
      escribir([...lista.filter(v => v.trabajo !== trabajo), { ...antes, trabajo, ...cambios }]);
    },

    quitar(trabajo: string): void {
      escribir(leer().filter(v => v.trabajo !== trabajo));
    },

    /** Al arrancar: contesta las que seguían vivas. */
    async terminarHuerfanas(): Promise<Anotada[]> {
      const anotadas = leer();
      if (anotadas.length === 0) return [];
      const vivas = await huerfanas(anotadas, {
        vivo: existe,
        comando: async pid =>
          (await correr(equipo, 'ps', ['-p', String(pid), '-o', 'command='], entorno(), 5000))
            .salida,
      });
      for (const { pid } of vivas) matar(pid!, 'SIGTERM');
      await Promise.all(vivas.map(({ pid }) => esperarQueAcabe(pid!)));
      await Promise.all(anotadas.map(limpiar));
      const trabajos = new Set(anotadas.map(v => v.trabajo));
      escribir(leer().filter(v => !trabajos.has(v.trabajo)));
      return vivas;
    },
  };
}

export type Vivas = ReturnType<typeof crearVivas>;
