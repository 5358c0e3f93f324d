// Lo que se le manda y se le pregunta a la nube sobre quién abrió cada auditoría.
import type { CloudConfig, Lectura } from '../../../cimientos/nube/comun/registros.ts';
import { loNegoOtro, preguntar } from '../../../cimientos/nube/principal/cuenta.ts';
import {
  conJson,
  contestoLaNube,
  fallo,
  loQueDijo,
} from '../../../cimientos/nube/principal/pedir.ts';
import type { LecturaDeUna } from '../comun/registros.ts';
import type { AccessEvent, Salida } from './cola.ts';

const RUTA = '/v1/accesos';
/** Seis años: todo lo que guarda la nube. */
const TODO = 2192;
const NO_ES_TUYA = /no es de las tuyas/i;

export async function mandarAccesos(
  config: CloudConfig,
  lote: readonly AccessEvent[],
): Promise<Salida> {
  const eventos = lote.map(({ que, empresa, compu, cuando, nombre_compu }) => ({
    que,
    empresa,
    compu,
    cuando,
    ...(nombre_compu && { nombre_compu }),
  }));
  const r = await conJson(config, RUTA, { eventos });
  const { codigo, datos } = r;
  if (codigo === 200 && datos?.ok === true)
    return {
      esperan: Array.isArray(datos.esperan) ? datos.esperan.filter(Number.isInteger) : [],
    };
  if (codigo === 0) return 'sin red';
  // Si no lo dijo la nube, sino un intermediario, todavía los puede recibir.
  return (codigo === 400 || codigo === 413) && contestoLaNube(r) ? 'no sirven' : 'falló';
}

const NO_PUEDE: Lectura = { noPuede: true };

/** Quién abrió una auditoría, desde su primer día. */
export async function accesosDe(
  config: CloudConfig | null,
  empresa: string,
): Promise<LecturaDeUna> {
  if (!config) return { sinNube: true };
  const r = await conJson(config, `${RUTA}?empresa=${empresa}&dias=${TODO}`);
  if (r.codigo === 200 && Array.isArray(r.datos?.accesos)) return { datos: r.datos };
  if (r.codigo === 403 && NO_ES_TUYA.test(loQueDijo(r))) return { noPuede: true, noEsTuya: true };
  if (!loNegoOtro(r) && (r.codigo === 403 || r.codigo === 404)) return NO_PUEDE;
  const error = fallo(r, 'No se pudo leer quién la abrió');
  return { error, ...(r.codigo === 0 && { sinRed: true }) };
}

/** Quién abrió las de todo el despacho, en los últimos días. */
export const accesos = (config: CloudConfig | null): Promise<Lectura> =>
  preguntar(config, {
    ruta: `${RUTA}?dias=30`,
    por: 'No se pudo leer quién abrió cada auditoría',
    lista: 'accesos',
    marcas: { 403: NO_PUEDE, 404: NO_PUEDE },
  });
