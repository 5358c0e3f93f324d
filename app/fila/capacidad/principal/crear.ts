// Cuánto puede hacer el equipo: se calcula otra vez cuando cambian los papeles de alguna auditoría, el plan
// de Claude o la hora.
import { join } from 'node:path';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { deMemoria, type Vuelta } from '../../../cimientos/panel/principal/fuentes.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { capacidad } from '../comun/puente.ts';
import type { CapacityAnswer } from '../comun/registros.ts';
import { avisoDe, resumenBoton, vistaCapacidad } from '../comun/vista.ts';

const HORA = 3_600_000;

interface Piezas {
  programa: CorrerPrograma;
  /** Las auditorías de verdad de esta compu. */
  trabajos: () => Promise<readonly string[]>;
  /** De quién son las que ahora no se pueden leer. */
  sinLeer: () => Promise<readonly string[]>;
  plan: () => Promise<unknown>;
  /** Deja el plan donde lo lee el programa. */
  escribirCompu: () => Promise<void>;
  /** El panel da otra vuelta pronto. */
  otraVuelta: () => void;
}

export function crearCapacidad(piezas: Piezas) {
  const { programa, trabajos, plan, otraVuelta } = piezas;
  let ultima: CapacityAnswer | null = null;
  let leyendo: Promise<CapacityAnswer | null> | null = null;
  let firma = '';

  async function leer(): Promise<CapacityAnswer | null> {
    // Con el de antes diría que no alcanza, y no se calcula otra vez hasta que algo cambie.
    await piezas.escribirCompu();
    const args = (await trabajos()).flatMap(trabajo => ['--trabajo', trabajo]);
    const { codigo, salida } = await programa('capacidad.py', ['ver', '--json', ...args]);
    const dicho = codigo === 0 ? ultimoJson(salida) : null;
    if (!esRegistro(dicho)) return null;
    ultima = { ...dicho, sin_leer: await piezas.sinLeer() };
    otraVuelta();
    return ultima;
  }
  /** Una lectura a la vez: quien llega a la mitad espera la misma. */
  const leerCapacidad = () => {
    leyendo ??= leer().finally(() => {
      leyendo = null;
    });
    return leyendo;
  };

  const deLaCompu = deMemoria(
    async () => [await trabajos(), Math.floor(Date.now() / HORA), await plan()] as const,
  );

  async function vigilar(vuelta: Vuelta): Promise<void> {
    const { puerta } = vuelta;
    const [suyos, ...resto] = await deLaCompu(vuelta);
    if (leyendo) return;
    const cambio = (...ruta: [string, ...string[]]) =>
      puerta.datos(join(...ruta)).then(
        datos => datos?.cambio ?? 0,
        () => 0,
      );
    const cambios = await Promise.all(
      suyos.flatMap(una => [
        cambio(una, '_control', 'avance.json'),
        cambio(una, '_control', 'corridas'),
      ]),
    );
    const nueva = JSON.stringify([suyos, resto, cambios]);
    if (nueva === firma) return;
    firma = nueva;
    void leerCapacidad().catch(() => {});
  }

  const respuestas: Respuestas<typeof capacidad> = {
    async capacidad() {
      const dicho = await leerCapacidad();
      return dicho && vistaCapacidad(dicho);
    },
  };

  return {
    respuestas,
    /** Cambia cuando puede cambiar lo que se puede hacer; vacía si todavía no se mira. */
    firma: () => firma,
    claves: {
      async capacidad(vuelta: Vuelta) {
        await vigilar(vuelta);
        return avisoDe(ultima, vuelta);
      },
      capacidadBoton: deMemoria(() => resumenBoton(ultima)),
    },
  };
}

export type Capacidad = ReturnType<typeof crearCapacidad>;
