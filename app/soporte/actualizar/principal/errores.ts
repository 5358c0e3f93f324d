// De lo que le falla al actualizador, qué se le cuenta a Varemo y qué se vuelve a intentar sin decir nada.

import { DE_LA_FIRMA } from '../comun/registros.ts';

export interface ErrorContado {
  codigo: string;
  mensaje: string;
}

const PASAJERO =
  /^(?:HTTP_ERROR_(?:408|429|5\d\d)|ENOTFOUND|EAI_AGAIN|ECONNRESET|ECONNREFUSED|ECONNABORTED|ETIMEDOUT|ENETUNREACH|EHOSTUNREACH|ENETDOWN|EPIPE)$/;
const DE_LA_RED = /net::ERR_|socket hang up|getaddrinfo|ENOTFOUND|ECONNRESET|ETIMEDOUT/i;
const DEL_INSTALADOR = /squirrel|shipit|signature/i;

export const SIN_CODIGO = 'sin código';
export const LARGO = 300;

const dato = (error: unknown, cual: 'code' | 'message'): string | null => {
  const valor = (error as Record<string, unknown> | null | undefined)?.[cual];
  return typeof valor === 'string' && valor ? valor : null;
};

/** Lo que dice el error, o él mismo como texto. */
export const mensajeDelError = (error: unknown): string => dato(error, 'message') ?? String(error);

export const codigoDelError = (error: unknown): string | null => dato(error, 'code');

/** Null si es de la red o si nadie podría hacer nada con él. */
export function errorQueCuenta(error: unknown): ErrorContado | null {
  const mensaje = mensajeDelError(error).replace(/\s+/g, ' ').trim();
  const codigo = codigoDelError(error);
  if (PASAJERO.test(codigo ?? '') || DE_LA_RED.test(mensaje)) return null;
  if (!codigo && !DEL_INSTALADOR.test(mensaje)) return null;
  return { codigo: codigo ?? SIN_CODIGO, mensaje: mensaje.slice(0, LARGO) };
}

/** Lo que se bajó no viene firmado por quien debe: intentarlo otra vez no lo arregla. */
export const esDeLaFirma = (error: unknown): boolean =>
  errorQueCuenta(error) !== null && DE_LA_FIRMA.test(mensajeDelError(error));
