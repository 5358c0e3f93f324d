// La cuenta de las sesiones que corren, en el disco. Si la aplicación se cierra de golpe, al volver a
// abrir se termina lo que haya quedado vivo y se borra lo que dejó.
import { join } from 'node:path';
import { registros } from '../../../../cimientos/nucleo/comun/formas.ts';
import { escribirSiSePuede, leerJsonYa } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { borrarRastro } from '../proceso/rastro.ts';
import { barrerTemporales } from '../proceso/temporal.ts';
import { correr, linuxSabido } from '../programa/claude.ts';
import type { Equipo } from '../programa/equipo.ts';

export interface Viva {
  trabajo: string;
  pid: number;
}

export interface Sondas {
  vivo(pid: number): boolean;
  /** La línea de comandos de ese proceso, o vacío. */
  comando(pid: number): string | Promise<string>;
}

/** De las anotadas, las que siguen corriendo y de verdad son sesiones: el número pudo cambiar de dueño. */
export async function huerfanas<T extends { pid?: unknown }>(
  anotadas: readonly T[],
  { vivo, comando }: Sondas,
): Promise<T[]> {
  const quedan: T[] = [];
  for (const anotada of anotadas) {
    const { pid } = anotada;
    if (typeof pid !== 'number' || !Number.isInteger(pid) || pid <= 1 || !vivo(pid)) continue;
    const linea = await comando(pid);
    if (/claude/i.test(linea) && linea.includes('stream-json')) quedan.push(anotada);
  }
  return quedan;
}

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

export function crearVivas(equipo: Equipo, entorno: () => NodeJS.ProcessEnv) {
  const ruta = join(equipo.sistema.datos, 'sesiones_vivas.json');
  // En Windows la sesión corre dentro de Linux: su número no es el que la aplicación ve.
  const seAnotan = !equipo.linux.activo();

  const leer = () => registros(leerJsonYa(ruta)) as unknown as Viva[];
  const cambiar = (cambio: (lista: Viva[]) => Viva[]) => {
    if (seAnotan) escribirSiSePuede(ruta, JSON.stringify(cambio(leer())));
  };
  const sinEsa = (trabajo: string) => (lista: Viva[]) => lista.filter(v => v.trabajo !== trabajo);

  const barrer = () =>
    linuxSabido(equipo)
      .then(() => barrerTemporales('c', equipo, id => borrarRastro(entorno(), id, equipo)))
      .catch(() => {});

  return {
    anotar(trabajo: string, pid: number | undefined): void {
      if (pid !== undefined) cambiar(lista => [...sinEsa(trabajo)(lista), { trabajo, pid }]);
    },

    quitar(trabajo: string): void {
      cambiar(sinEsa(trabajo));
    },

    /** Al arrancar, antes de abrir ninguna: contesta las que seguían vivas. */
    async terminarHuerfanas(): Promise<Viva[]> {
      const vivas = await huerfanas(seAnotan ? leer() : [], {
        vivo: existe,
        comando: async pid =>
          (await correr(equipo, 'ps', ['-p', String(pid), '-o', 'command='], entorno(), 5000))
            .salida,
      });
      for (const { pid } of vivas) matar(pid, 'SIGTERM');
      await Promise.all(vivas.map(({ pid }) => esperarQueAcabe(pid)));
      cambiar(() => []);
      const barrida = barrer();
      // Linux puede tardar en despertar: la ventana no lo espera.
      if (seAnotan) await barrida;
      return vivas;
    },
  };
}
