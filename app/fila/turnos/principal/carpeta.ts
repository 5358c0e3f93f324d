// La carpeta de la fila de papeles de esta compu. Cada papel en la fila es un archivo del programa de
// la fila; la aplicación escribe ahí lo que él necesita saber (`compu.json` y `limites.json`).
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { type Entrada, puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { HORA } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import type { ComputerRecord } from '../comun/compu.ts';
import type { paraLaFila } from '../comun/limites.ts';

const DE_LA_APLICACION = ['compu.json', 'limites.json'];

/** Un papel en la fila, en lo que la aplicación lee de él. */
export interface QueueEntry {
  id: string;
  estado: string;
  pid?: number;
  papel?: string;
  inicio?: string;
}

export type QueueLimits = ReturnType<typeof paraLaFila>;

interface Piezas {
  sistema: Pick<Sistema, 'entorno' | 'plataforma'>;
  casaVaremo: () => string;
}

export type CarpetaFila = ReturnType<typeof crearCarpetaFila>;

export function crearCarpetaFila({ sistema, casaVaremo }: Piezas) {
  const ruta = (...partes: string[]) =>
    join(sistema.entorno.VAREMO_FILA || join(casaVaremo(), 'fila'), ...partes);
  let turno: Promise<unknown> = Promise.resolve();
  /** La lista de la que salieron los que corren: mientras sea la misma, y todos se hayan leído, no se vuelve a leer. */
  let vista: unknown = null;
  let corren = new Map<string, QueueEntry>();

  async function escribir(nombre: string, dato: unknown): Promise<void> {
    // Sólo la persona entra: ahí están los nombres de sus clientes. En Windows, Linux ya la cuida.
    if (sistema.plataforma !== 'win32') await mkdir(ruta(), { recursive: true, mode: 0o700 });
    await puerta.escribir(ruta(nombre), JSON.stringify(dato, null, 1));
  }

  const enJson = (lista: readonly Entrada[]) =>
    lista.map(({ nombre }) => nombre).filter(nombre => nombre.endsWith('.json'));
  const papeles = (lista: readonly Entrada[]) =>
    enJson(lista).filter(nombre => !DE_LA_APLICACION.includes(nombre));
  /** Lo que hay en una carpeta de la fila; nada si no está o no contesta. */
  const listar = (carpeta = ruta()) => puerta.listar(carpeta).catch(() => []);

  /** Los registros que se dejan leer. */
  async function leer(archivos: readonly string[]): Promise<Record<string, unknown>[]> {
    const todos = await Promise.all(
      archivos.map(archivo => puerta.leerJson(archivo).catch(() => null)),
    );
    return todos.filter(esRegistro);
  }

  /** Uno tras otro: cada límite nuevo se pone sobre lo que dejó el anterior. */
  function enTurno(paso: () => Promise<void>): Promise<void> {
    const este = turno.then(paso);
    turno = este.catch(() => {});
    return este;
  }

  return {
    ruta,
    escribirCompu: (compu: ComputerRecord) => escribir('compu.json', compu),

    escribirLimites: (limites: QueueLimits) =>
      enTurno(async () => {
        const { sinCinco, ...nuevos } = limites as QueueLimits & { sinCinco?: true };
        const [antes = {}] = await leer([ruta('limites.json')]);
        const juntos: Record<string, unknown> = { ...antes, ...nuevos };
        // Una ventana que la cuenta ya no tiene se leería para siempre como recién renovada.
        if (sinCinco) for (const clave of ['cinco', 'historial']) delete juntos[clave];
        await escribir('limites.json', juntos);
      }),

    /** La persona salió de su cuenta de Claude: sus límites no frenan a la siguiente. */
    olvidarLimites: () => enTurno(() => puerta.quitar(ruta('limites.json'))),

    /** Claude pide entrar otra vez a la cuenta, y no ha contestado con ella desde entonces: como lo cuenta la fila. */
    async rechazoLaCuenta(): Promise<boolean> {
      const desde = (await puerta.datos(ruta('.sin_cuenta')).catch(() => null))?.cambio ?? 0;
      if (Math.abs(Date.now() - desde) >= HORA) return false;
      const [dicho] = await leer([ruta('.sin_cuenta')]);
      // Sin saldo, o sin permiso, entrar otra vez no la arregla.
      if ((dicho?.por ?? 'cuenta') !== 'cuenta') return false;
      const [limites] = await leer([ruta('limites.json')]);
      return (Number(limites?.t) || 0) * 1000 < desde;
    },

    /** La cuenta ya sirve, y los papeles que la esperaban ya no esperan; o Claude pide entrar otra vez. */
    anotarCuenta: (sirve: boolean) =>
      (sirve ? puerta.quitar(ruta('.sin_cuenta')) : escribir('.sin_cuenta', null)).catch(() => {}),

    hayFila: async () => papeles(await listar()).length > 0,

    /** Los que dicen que están corriendo; si su proceso vive, lo revisa quien pregunta. */
    async corriendoEnLaFila(): Promise<QueueEntry[]> {
      const lista = await puerta.listar(ruta()).catch(() => null);
      // Sin respuesta, como si Linux se trabó en Windows, no es que ya no corra ninguno.
      if (lista === null || lista === vista) return [...corren.values()];
      let enteros = true;
      const dichos = await Promise.all(
        papeles(lista).map(async nombre => {
          const dicho = await puerta.leerJson(ruta(nombre)).catch(() => {
            enteros = false;
            return corren.get(nombre);
          });
          return [nombre, dicho as QueueEntry | null | undefined] as const;
        }),
      );
      corren = new Map(
        dichos.flatMap(([nombre, uno]) =>
          uno?.id && uno.estado === 'corriendo' ? [[nombre, uno]] : [],
        ),
      );
      vista = enteros ? lista : null;
      return [...corren.values()];
    },

    async leerProgramados(): Promise<Record<string, unknown>[]> {
      const carpeta = ruta('programados');
      return leer(enJson(await listar(carpeta)).map(nombre => join(carpeta, nombre)));
    },
  };
}
