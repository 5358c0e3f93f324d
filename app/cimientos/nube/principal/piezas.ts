// Las piezas cifradas: lo que las compus y los celulares del despacho se pasan por la nube sin que
// ella lo pueda leer. Los programas del plugin y la página del celular usan el mismo formato, byte
// por byte.
import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { deflateSync, inflateSync } from 'node:zlib';
import type { EncabezadoPieza } from '../comun/encabezado.ts';
import {
  conRelleno,
  type Llave,
  llaveDeUso,
  NUMERO,
  nombreDe,
  PIEZA_PEDAZO,
  paraNombrar,
  partirPieza,
  principioDe,
  sinRelleno,
  type Uso,
} from '../comun/piezas.ts';
import { cifrar } from './corriente.ts';

export { PIEZA_MAX, PIEZA_PEDAZO } from '../comun/piezas.ts';

type Contenido = string | Uint8Array;

const hmac = (llave: string | Uint8Array, ...partes: Contenido[]): Buffer => {
  const cuenta = createHmac('sha256', llave);
  for (const parte of partes) cuenta.update(parte);
  return cuenta.digest();
};
const llaveDe = (base: Uint8Array, cual: Llave): Buffer => hmac(base, cual);

/** La llave de un uso y una época: cada época nueva de las copias estrena llave. */
export const basePieza = (llave: string, epoca: number, uso: Uso = 'vista'): Buffer =>
  hmac(llave, llaveDeUso(uso, epoca));

/** El nombre de una pieza: el mismo para el mismo contenido, sea cual sea su versión. */
export const nombrePieza = (
  base: Uint8Array,
  encabezado: EncabezadoPieza,
  contenido: Contenido,
): string => nombreDe(hmac(llaveDe(base, 'nombrar'), paraNombrar(encabezado), contenido));

/** `numero` fija el número al azar, para repetir un resultado. */
export function cifrarPieza(
  base: Uint8Array,
  encabezado: EncabezadoPieza,
  contenido: Contenido,
  numero: Uint8Array = randomBytes(NUMERO),
): Buffer {
  const datos = typeof contenido === 'string' ? Buffer.from(contenido) : contenido;
  if (datos.length > PIEZA_PEDAZO) throw new Error('la pieza pasa de 4 MiB: va en pedazos');
  const principio = principioDe(encabezado, numero);
  const cuerpo = conRelleno(encabezado, deflateSync(datos, { level: 6 }));
  const partes = [principio, cifrar(llaveDe(base, 'cifrar'), numero, cuerpo)];
  return Buffer.concat([...partes, hmac(llaveDe(base, 'firmar'), ...partes)]);
}

/** Abre una pieza o falla con una frase. `espera` es lo que su encabezado tiene que decir. */
export function descifrarPieza(
  base: Uint8Array,
  datos: Uint8Array,
  espera: Partial<EncabezadoPieza> = {},
): { encabezado: EncabezadoPieza; contenido: Buffer } {
  const { firma, firmado, leer } = partirPieza(datos);
  if (!timingSafeEqual(firma, hmac(llaveDe(base, 'firmar'), firmado)))
    throw new Error('la firma no es de esta llave o la pieza se alteró');
  const { cifrado, encabezado, numero } = leer(espera);
  const cuerpo = cifrar(llaveDe(base, 'cifrar'), numero, cifrado);
  return { encabezado, contenido: descomprimir(sinRelleno(cuerpo)) };
}

function descomprimir(comprimido: Uint8Array): Buffer {
  try {
    // El tope corta a la que se infla sin fin antes de que ocupe más memoria.
    return inflateSync(comprimido, { maxOutputLength: PIEZA_PEDAZO });
  } catch {
    throw new Error('contenido raro');
  }
}
