// Una petición a la nube: nunca falla, contesta cómo le fue.

import { esRegistro } from '../../nucleo/comun/formas.ts';
import { fechasEnLetra } from '../comun/palabras.ts';
import type { CloudConfig, CloudReply, Datos } from '../comun/registros.ts';
import { encabezados } from './huellas.ts';
import { type Hacer, llevar } from './llevar.ts';

/** La primera petición despierta a la nube, que tarda unos segundos. */
export const ESPERA = 20_000;

const PROBLEMA = 'la nube de Varemo tuvo un problema (vuelve a intentarlo en un momento)';

/**
 * Lo más que se lee de una respuesta, ya descomprimida: la más larga (los honorarios de un despacho con mil
 * auditorías) no llega a la mitad, y una chica puede inflarse hasta acabarse la memoria.
 */
const TOPE = 4 * 2 ** 20;

async function leer(respuesta: Response): Promise<Datos | null> {
  const partes: Uint8Array[] = [];
  let medida = 0;
  for await (const parte of respuesta.body ?? []) {
    medida += parte.length;
    if (medida > TOPE) return null;
    partes.push(parte);
  }
  return JSON.parse(new TextDecoder().decode(Buffer.concat(partes)));
}

export async function pedir(
  config: Pick<CloudConfig, 'url'>,
  ruta: string,
  opciones: RequestInit = {},
  hacer: Hacer = llevar,
  espera = ESPERA,
): Promise<CloudReply> {
  const corte = new AbortController();
  const reloj = setTimeout(() => corte.abort(), espera);
  try {
    const respuesta = await hacer(config.url + ruta, {
      ...opciones,
      signal: corte.signal,
      // Una redirección se llevaría el acceso a otra dirección.
      redirect: 'manual',
    });
    const datos = await leer(respuesta).catch(() => null);
    return { codigo: respuesta.status, datos };
  } catch {
    // El error de la red puede traer los encabezados: no pasa de aquí.
    return corte.signal.aborted
      ? { codigo: 0, error: 'la nube tardó demasiado en contestar', tardo: true }
      : { codigo: 0, error: 'no hay conexión con la nube' };
  } finally {
    clearTimeout(reloj);
  }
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

/** La frase para la persona; `por` dice qué no se pudo. Nunca lleva el número de la respuesta. */
export const fallo = (r: CloudReply, por: string): string =>
  loQueDijo(r) || `${por}: ${r.error ?? PROBLEMA}`;
