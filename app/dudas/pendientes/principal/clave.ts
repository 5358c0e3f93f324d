// Los pendientes del ejercicio, con lo que ya contestaron y lo que el avance dice de ellos.
import { join } from 'node:path';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Avance } from '../../../cimientos/panel/comun/avance.ts';
import { leerVisitas } from '../../../cimientos/panel/comun/visitas.ts';
import {
  archivo,
  deMemoria,
  desde,
  type Fuente,
} from '../../../cimientos/panel/principal/fuentes.ts';
import { type Sello, seSella } from '../../../cimientos/sellos/comun/aprobados.ts';
import {
  lasUltimas,
  leerInsistidas,
  leerRespuestas,
  pendientesDelEjercicio,
} from '../comun/leer.ts';
import { cartaDePendientes } from '../comun/para_cliente.ts';

const RESPUESTAS = '_control/respuestas_pendientes.jsonl';

const NINGUNA = leerInsistidas(null);

/** Dos respuestas seguidas pueden tener la misma hora: su tamaño las distingue. */
const huella: Fuente<string> = async ({ puerta, trabajo }) => {
  const datos = await puerta.datos(join(trabajo, RESPUESTAS));
  return datos ? `${datos.cambio}|${datos.bytes}` : '';
};

/** En una copia ya vienen contadas. */
const NINGUNO: readonly Sello[] = [];
const SIN_SELLOS: Fuente<readonly Sello[]> = deMemoria(() => NINGUNO);

/** Sólo lo que esperan los pendientes. Lo contestado es lo que selló una persona, como el plugin lo cuenta. */
export const claveDeLosPendientes = (
  avance: Fuente<Avance | null>,
  ejercicio: Fuente<string | null>,
  sellados = SIN_SELLOS,
) => {
  const respuestas = desde([huella, sellados], async (hay, sellos, { puerta, trabajo }) =>
    seSella(sellos, 'contestar')
      ? lasUltimas(sellos.flatMap(({ decide, que }) => (decide === 'contestar' ? que : [])))
      : leerRespuestas((hay && (await puerta.leer(join(trabajo, RESPUESTAS)))) || ''),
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
  sellados?: Fuente<readonly Sello[]>,
) {
  const pendientes = claveDeLosPendientes(avance, ejercicio, sellados);
  // Sólo la preliminar deja algo para después: la final es la última.
  const hasta = desde([avance], dicho => {
    const visitas = leerVisitas(dicho?.visitas);
    return (visitas?.abierta === 'preliminar' && visitas.decidida?.preliminar?.hasta) || null;
  });
  return {
    pendientes,
    cliente: desde([pendientes, alta, ejercicio, hasta], (todos, suya, anio, mes) =>
      todos && anio
        ? cartaDePendientes(todos.abiertas, {
            empresa: suya?.empresa ?? null,
            ejercicio: anio,
            hasta: mes,
          })
        : null,
    ),
  };
}
