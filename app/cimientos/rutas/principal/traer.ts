// Traer un archivo pedazo por pedazo, y cortar cuando deja de llegar: uno que otra compu dejó en
// OneDrive se baja al leerlo, y puede tardar minutos o no llegar nunca.
import { once } from 'node:events';
import { createReadStream, createWriteStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { pipeline } from 'node:stream';
import { aLoMas } from '../../nucleo/principal/plazo.ts';
import { SEGUNDO } from '../../nucleo/principal/reloj.ts';
import type { FallaDeCopia } from './largas.ts';

const PEDAZO = 1024 * 1024;
const VISTAZO_MS = 5_000;
/** El proceso tiene cuatro hilos para todos sus archivos: con uno libre, sigue guardando lo suyo. */
const A_LA_VEZ = 3;

/** De cada lectura abierta, cuándo la suelta el sistema. */
const abiertas = new Set<Promise<true>>();

/** Las lecturas cortadas que el sistema todavía no suelta: cada una ocupa un hilo del proceso. */
const atoradas = new Map<string, object>();

export const trabadas = () => atoradas.size;

export function falla(mensaje: string, marcas: Partial<FallaDeCopia>): FallaDeCopia {
  return Object.assign(new Error(mensaje), marcas);
}

/** Cuánto ocupa ya en el disco: crece mientras OneDrive lo baja, aunque no entregue nada. */
async function ocupa(ruta: string, espera: number): Promise<number> {
  const datos = await aLoMas(
    espera,
    stat(ruta).catch(() => null),
  );
  return datos?.blocks ?? 0;
}

/** Copia `origen` en el archivo nuevo `parcial`. `bloques` es lo que ocupaba al empezar. */
export async function traer(
  origen: string,
  parcial: string,
  bloques: number,
  limite: number,
): Promise<void> {
  const exigirQueLlegue = () => {
    if (atoradas.has(origen) || atoradas.size >= A_LA_VEZ)
      throw falla('Sigue sin llegar nada.', { sinDatos: true, sigue: true });
  };
  exigirQueLlegue();
  // Mientras las de antes bajen, aunque tarden, ésta espera su turno.
  while (abiertas.size >= A_LA_VEZ) {
    await aLoMas(SEGUNDO, Promise.race(abiertas));
    exigirQueLlegue();
  }
  const lector = createReadStream(origen, { highWaterMark: PEDAZO });
  const abierta = new Promise<true>(listo =>
    lector.once('close', () => {
      abiertas.delete(abierta);
      listo(true);
    }),
  );
  abiertas.add(abierta);
  const escritor = createWriteStream(parcial, { flags: 'wx', mode: 0o600 });
  let reloj: NodeJS.Timeout | undefined;
  let latidos = 0;
  let acabo = false;

  try {
    await new Promise<void>((bien, mal) => {
      let ocupaba = bloques;
      const esperar = () => {
        clearTimeout(reloj);
        if (!acabo) reloj = setTimeout(revisar, limite);
      };
      const latir = () => {
        latidos++;
        esperar();
      };
      async function revisar() {
        const antes = latidos;
        const ahora = await ocupa(origen, Math.min(VISTAZO_MS, limite));
        if (acabo || latidos !== antes) return;
        if (ahora > ocupaba) {
          ocupaba = ahora;
          esperar();
          return;
        }
        if (!lector.closed) {
          const esta = {};
          atoradas.set(origen, esta);
          lector.once('close', () => {
            if (atoradas.get(origen) === esta) atoradas.delete(origen);
          });
        }
        mal(falla('No llegó nada.', { sinDatos: true, ms: limite }));
      }

      // Quien falla primero dice de quién es la culpa: al otro lo cierra la misma falla.
      lector.on('error', mal);
      escritor.on('error', error => {
        if (!lector.errored) mal(Object.assign(error, { alGuardar: true }));
      });
      lector.on('data', latir);
      escritor.on('drain', latir);
      pipeline(lector, escritor, error => (error ? mal(error) : bien()));
      esperar();
    });
  } finally {
    acabo = true;
    clearTimeout(reloj);
    lector.destroy();
    escritor.destroy();
    // El lector puede no regresar nunca; el escritor sí, y hay que esperarlo para borrar su archivo.
    if (!escritor.closed) await once(escritor, 'close');
  }
}
