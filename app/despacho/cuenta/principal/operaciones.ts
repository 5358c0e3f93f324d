// Lo que se cambia en la cuenta del despacho y lo que esta compu le dice de sí misma.
import type { CloudConfig, CloudReply } from '../../../cimientos/nube/comun/registros.ts';
import {
  conJson,
  contestoLaNube,
  fallo,
  loQueDijo,
  NO_LA_RECONOCE,
} from '../../../cimientos/nube/principal/pedir.ts';
import type { ConError } from '../../gente/comun/registros.ts';
import { mandar } from '../../gente/principal/operaciones.ts';
import type { ProblemaDeCopias } from '../comun/copias.ts';

type Config = CloudConfig | null;

/** Prende o apaga las copias para el socio; al apagarlas, la nube borra las que tenía. */
export async function cambiarCopia(
  config: Config,
  prender: boolean,
): Promise<ConError<{ ok: true; copia: boolean }>> {
  const por = 'No se pudo cambiar la copia para el socio';
  const r = await mandar(config, { ruta: '/v1/vistas/copia', cuerpo: { prender }, por });
  return 'error' in r ? r : { ok: true, copia: r.datos.copia === true };
}

/** Desde qué hora de la noche se actualizan las compus; null regresa a la de siempre. */
export async function cambiarNoche(
  config: Config,
  desde: number | null,
): Promise<ConError<{ desde: number; hasta: number; por_omision: boolean }>> {
  if (!config)
    return { error: 'Sin la nube de tu despacho, la hora de la noche se queda de 3 a 5.' };
  const r = await conJson(config, '/v1/actualizar/noche', { desde });
  if (r.codigo !== 200 || !Number.isInteger(r.datos?.desde))
    return { error: fallo(r, 'No se pudo cambiar la hora') };
  return r.datos as { desde: number; hasta: number; por_omision: boolean };
}

type Avisado = { ok: true } | { sinNube: true } | { error: string };

const avisado = (r: CloudReply, por: string): Avisado =>
  r.codigo === 200 && contestoLaNube(r) ? { ok: true } : { error: fallo(r, por) };

const HUELLA = /^[0-9a-f]{32}$/;

/** Se abrió la copia de esa empresa que publicó esa compu. */
export async function abrioCopia(config: Config, empresa: string, compu: string): Promise<Avisado> {
  if (!config || !HUELLA.test(empresa) || !HUELLA.test(compu)) return { sinNube: true };
  const r = await conJson(config, '/v1/vistas/abierta', { empresa, compu });
  return avisado(r, 'No se pudo anotar');
}

export interface EstadoDeCompu {
  /** La versión de la aplicación. */
  app?: string;
  /** Por qué no llegan las copias, y desde cuándo; sin eso, llegan. */
  problema?: ProblemaDeCopias | null;
  desde?: string;
}

export async function mandarEstadoCompu(
  config: Config,
  { app, problema, desde }: EstadoDeCompu,
): Promise<Avisado> {
  if (!config) return { sinNube: true };
  const cuerpo = { ...(app && { app }), ...(problema && { copias: { problema, desde } }) };
  const r = await conJson(config, '/v1/compu/estado', cuerpo);
  return avisado(r, 'No se pudo avisar cómo está esta compu');
}

export type HoraDeLaNube =
  { fecha: Date; de: 'nube' | 'compu' | 'compu_sin_red' } | { error: string };

/** La hora de la nube, que nadie cambia desde su compu; sin red, la de esta compu, y lo dice. */
export async function hora(config: Config): Promise<HoraDeLaNube> {
  if (!config) return { fecha: new Date(), de: 'compu' };
  const r = await conJson(config, '/v1/hora');
  if ((r.codigo === 401 || r.codigo === 403) && contestoLaNube(r)) {
    const razon = loQueDijo(r) || NO_LA_RECONOCE;
    return { error: `${razon} Desde esta compu ya no se aprueba: la fecha la pone la nube.` };
  }
  const dicha = r.codigo === 200 ? Date.parse(String(r.datos?.ahora)) : Number.NaN;
  // Una nube de antes no contesta la hora, pero fecha todo lo que contesta.
  const cuando = Number.isNaN(dicha) ? r.hora : dicha;
  return cuando
    ? { fecha: new Date(cuando), de: 'nube' }
    : { fecha: new Date(), de: 'compu_sin_red' };
}
