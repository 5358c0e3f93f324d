// Los pendientes del ejercicio, con lo que ya contestaron y lo que el avance dice de ellos.
import { join } from 'node:path';
import type { Avance } from '../../comun/panel/avance.ts';
import { leerRespuestas, pendientesDelEjercicio } from '../../comun/pendientes/leer.ts';
import { archivo, desde, type Fuente } from '../panel/fuentes.ts';

const RESPUESTAS = '_control/respuestas_pendientes.jsonl';

/** Dos respuestas seguidas pueden tener la misma hora: su tamaño las distingue. */
const huella: Fuente<string> = async ({ puerta, trabajo }) => {
  const datos = await puerta.datos(join(trabajo, RESPUESTAS));
  return datos ? `${datos.cambio}|${datos.bytes}` : '';
};

export const claveDeLosPendientes = (
  avance: Fuente<Avance | null>,
  ejercicio: Fuente<string | null>,
) => {
  const respuestas = desde([huella], async (hay, { puerta, trabajo }) =>
    leerRespuestas((hay && (await puerta.leer(join(trabajo, RESPUESTAS)))) || ''),
  );
  const todos = archivo('_control/pendientes.json', dicho => dicho);
  return desde([todos, ejercicio, respuestas, avance], (dicho, anio, dichas, suyo) =>
    pendientesDelEjercicio(dicho, anio, dichas, suyo),
  );
};
