// Lo que se dejó para pedirle después al asistente de una auditoría.
import { join } from 'node:path';
import {
  type EstadoTras,
  estadoDeCorrida,
  type Programado,
  paraElPanel,
  programadoDe,
  type ScheduledRequestView,
} from '../../comun/fila/programados.ts';
import { esRegistro } from '../../comun/nucleo/formas.ts';
import { puerta } from '../carpetas/puerta.ts';
import type { Linux } from '../linux/tipos.ts';
import type { Vive } from '../programas/vive.ts';
import type { CarpetaFila } from './carpeta.ts';

/** Cuántas veces se sigue a una corrida que se cortó y continuó en otra. */
const SEGUIDAS = 8;
const ID = /^(?!\.+$)[\w.-]+$/;

interface Piezas {
  carpeta: Pick<CarpetaFila, 'leerProgramados'>;
  linux: Pick<Linux, 'activo' | 'aWindows'>;
  vive: Vive;
  ahora: () => number;
}

export function crearProgramados({ carpeta, linux, vive, ahora }: Piezas) {
  /** El plugin escribe las carpetas como las ve Linux. */
  const mismaCarpeta = (delPlugin: string, trabajo: string): boolean =>
    delPlugin === trabajo || (linux.activo() && linux.aWindows(delPlugin) === trabajo);

  /** El primero que toca va primero. */
  async function leerProgramados(): Promise<Programado[]> {
    const todos = (await carpeta.leerProgramados()).map(programadoDe);
    return todos.filter(uno => uno !== null).sort((a, b) => (a.cuando ?? 0) - (b.cuando ?? 0));
  }

  async function estadoTras(tras: string, trabajo: string): Promise<EstadoTras> {
    let id = tras;
    for (let vez = 0; vez < SEGUIDAS && ID.test(id); vez++) {
      const ruta = join(trabajo, '_control', 'corridas', id, 'estado.json');
      const corrida = await puerta.leerJson(ruta);
      if (!esRegistro(corrida)) return 'detuvo';
      const { siguio_en: otra, estado, pid } = corrida;
      if (typeof otra !== 'string' || !otra)
        return estado === 'corriendo' && typeof pid === 'number' && !vive(pid)
          ? 'detuvo'
          : estadoDeCorrida(estado);
      id = otra;
    }
    return 'detuvo';
  }

  return {
    mismaCarpeta,
    leerProgramados,
    estadoTras,
    /** Los de esa auditoría, como se ven en el panel. */
    async programadosDe(trabajo: string): Promise<ScheduledRequestView[]> {
      const suyos = (await leerProgramados()).filter(uno => mismaCarpeta(uno.trabajo, trabajo));
      return Promise.all(
        suyos.map(async uno =>
          paraElPanel(uno, uno.tras ? await estadoTras(uno.tras, trabajo) : null, ahora()),
        ),
      );
    },
  };
}
