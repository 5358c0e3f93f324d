// Los pendientes del ejercicio, con lo que ya contestaron y lo que el avance dice de ellos.
import { join } from 'node:path';
import { leerVisitas } from '../../../agenda/visitas/comun/plan.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Avance } from '../../../cimientos/panel/comun/avance.ts';
import { archivo, desde, type Fuente } from '../../../cimientos/panel/principal/fuentes.ts';
import { leerInsistidas, leerRespuestas, pendientesDelEjercicio } from '../comun/leer.ts';
import { cartaDePendientes } from '../comun/para_cliente.ts';

const RESPUESTAS = '_control/respuestas_pendientes.jsonl';

const NINGUNA = leerInsistidas(null);

/** Dos respuestas seguidas pueden tener la misma hora: su tamaño las distingue. */
const huella: Fuente<string> = async ({ puerta, trabajo }) => {
  const datos = await puerta.datos(join(trabajo, RESPUESTAS));
  return datos ? `${datos.cambio}|${datos.bytes}` : '';
};

/** Sólo lo que esperan los pendientes. */
export const claveDeLosPendientes = (
  avance: Fuente<Avance | null>,
  ejercicio: Fuente<string | null>,
) => {
  const respuestas = desde([huella], async (hay, { puerta, trabajo }) =>
    leerRespuestas((hay && (await puerta.leer(join(trabajo, RESPUESTAS)))) || ''),
  );
  const todos = archivo('_control/pendientes.json', dicho => dicho);
  const correcciones = archivo('_control/correcciones.json', leerInsistidas);
  // Ese registro dañado no se lleva a los pendientes: sin él, lo dice la respuesta.
  const insistidas: typeof correcciones = vuelta => correcciones(vuelta).catch(() => NINGUNA);
  return desde(
    [todos, ejercicio, respuestas, avance, insistidas],
    (dicho, anio, dichas, suyo, suyas) => pendientesDelEjercicio(dicho, anio, dichas, suyo, suyas),
  );
};

export function clavesDeLosPendientes(
  avance: Fuente<Avance | null>,
  alta: Fuente<Alta | null>,
  ejercicio: Fuente<string | null>,
) {
  const pendientes = claveDeLosPendientes(avance, ejercicio);
  const hasta = desde([avance], dicho => {
    const visitas = leerVisitas(dicho?.visitas);
    return visitas?.decidida?.[visitas.abierta]?.hasta || null;
  });
  return {
    pendientes,
    cliente: desde([pendientes, alta, ejercicio, hasta], (todos, suya, anio, mes) =>
      todos && anio
        ? cartaDePendientes(todos.abiertas, {
            ...{ empresa: suya?.empresa ?? null, ejercicio: anio, hasta: mes },
          })
        : null,
    ),
  };
}
