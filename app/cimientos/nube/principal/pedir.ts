// Una petición a la nube: nunca falla, contesta cómo le fue.

import { esRegistro } from '../../nucleo/comun/formas.ts';
import { fechasEnLetra } from '../comun/palabras.ts';
import type { CloudConfig, CloudReply, Datos } from '../comun/registros.ts';
import { encabezados } from './huellas.ts';
import { type Hacer, llevar } from './llevar.ts';
import { recibir } from './recibir.ts';

/** La primera petición despierta a la nube, que tarda unos segundos. */
export const ESPERA = 20_000;

export const PROBLEMA = 'la nube de Varemo tuvo un problema';

/** La más larga (los honorarios de un despacho con mil auditorías) no llega a la mitad. */
const TOPE = 4 * 2 ** 20;

function leer(cuerpo: Buffer | null): Datos | null {
  try {
    return cuerpo && JSON.parse(new TextDecoder().decode(cuerpo));
  } catch {
    return null;
  }
}

export async function pedir(
  config: Pick<CloudConfig, 'url'>,
  ruta: string,
  opciones: RequestInit = {},
  hacer: Hacer = llevar,
  espera = ESPERA,
): Promise<CloudReply> {
  const dicho = await recibir(config.url + ruta, opciones, { enTotal: espera, tope: TOPE }, hacer);
  if (!('tardo' in dicho)) {
    const { codigo, cuerpo, hora } = dicho;
    return { codigo, datos: leer(cuerpo), ...(hora && { hora }) };
  }
  return dicho.tardo
    ? { codigo: 0, error: 'la nube tardó demasiado en contestar', tardo: true }
    : { codigo: 0, error: 'no hay conexión con la nube' };
}

/** Una petición en JSON: con cuerpo manda, sin él pregunta. */
export function conJson(
  config: CloudConfig,
  ruta: string,
  cuerpo?: unknown,
  hacer?: Hacer,
): Promise<CloudReply> {
  const headers = { ...encabezados(config), 'Content-Type': 'application/json' };
  const opciones =
    cuerpo === undefined
      ? { method: 'GET', headers }
      : { method: 'POST', headers, body: JSON.stringify(cuerpo) };
  return pedir(config, ruta, opciones, hacer);
}

/** Contestó la nube, y completo: no un portal que pide entrar ni un intermediario. */
export const contestoLaNube = (r: CloudReply): boolean => esRegistro(r.datos);

/** Lo que la nube dijo que salió mal, con sus fechas en palabras; vacío si no dijo nada. */
export function loQueDijo(r: CloudReply): string {
  const error = r.datos?.error;
  return typeof error === 'string' ? fechasEnLetra(error) : '';
}

/** Cuando contesta que no a esta compu y no dice por qué: intentarlo otra vez no sirve. */
export const NO_LA_RECONOCE = 'La nube del despacho no reconoce el acceso de esta compu.';

/** La frase para la persona; `por` dice qué no se pudo. Nunca lleva el número de la respuesta. */
export function fallo(r: CloudReply, por: string): string {
  const sinAcceso = r.codigo === 401 && contestoLaNube(r) && NO_LA_RECONOCE;
  const sinRed = r.codigo === 0 && !r.tardo;
  const haz = sinRed
    ? 'Revisa tu internet y vuelve a intentarlo'
    : 'Vuelve a intentarlo en un momento';
  return loQueDijo(r) || sinAcceso || `${por}: ${r.error ?? PROBLEMA}. ${haz}.`;
}
