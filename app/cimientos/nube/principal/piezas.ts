// Las piezas cifradas: lo que las compus y los celulares del despacho se pasan por la nube sin que
// ella lo pueda leer. Los programas del plugin y la página del celular usan el mismo formato, byte
// por byte: «PZA1», la medida del encabezado, el encabezado, el número al azar, el cuerpo y la firma.
import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { deflateSync, inflateSync } from 'node:zlib';
import { cifrar } from './corriente.ts';
import {
  type EncabezadoPieza,
  encabezadoPieza,
  leerEncabezado,
  PIEZA_BLOQUE,
  PIEZA_ENCABEZADO_MAX,
} from './encabezado.ts';

/** Lo más que lleva una pieza; lo que pase de ahí va en varias. */
export const PIEZA_PEDAZO = 4 * 1024 * 1024;
/** Lo más que mide una pieza que se abre. */
export const PIEZA_MAX = PIEZA_PEDAZO + 128 * 1024;

const MARCA = Buffer.from('PZA1');
const ANTES_DEL_ENCABEZADO = MARCA.length + 2;
const NUMERO = 16;
const FIRMA = 32;
const MENOR = ANTES_DEL_ENCABEZADO + 2 + NUMERO + FIRMA;

type Contenido = string | Uint8Array;

const hmac = (llave: string | Uint8Array, ...partes: Contenido[]): Buffer => {
  const cuenta = createHmac('sha256', llave);
  for (const parte of partes) cuenta.update(parte);
  return cuenta.digest();
};

/** La llave de un uso y una época: cada época nueva de las copias estrena llave. */
export const basePieza = (
  llave: string,
  epoca: number,
  uso: 'vista' | 'decision' = 'vista',
): Buffer => hmac(llave, `varemo:${uso}:e${epoca}`);

/** El nombre de una pieza: el mismo para el mismo contenido, sea cual sea su versión. */
export function nombrePieza(
  base: Uint8Array,
  encabezado: EncabezadoPieza,
  contenido: Contenido,
): string {
  const { v: _version, ...identifica } = encabezado;
  const partes = ['pieza\n', encabezadoPieza(identifica), '\n', contenido];
  return hmac(hmac(base, 'nombrar'), ...partes)
    .toString('hex')
    .slice(0, 32);
}

/** `numero` fija el número al azar, para repetir un resultado. */
export function cifrarPieza(
  base: Uint8Array,
  encabezado: EncabezadoPieza,
  contenido: Contenido,
  numero: Uint8Array = randomBytes(NUMERO),
): Buffer {
  const datos = typeof contenido === 'string' ? Buffer.from(contenido) : contenido;
  if (datos.length > PIEZA_PEDAZO) throw new Error('la pieza pasa de 4 MiB: va en pedazos');
  const escrito = encabezadoPieza(encabezado);
  if (numero.length !== NUMERO) throw new Error('el número al azar es de 16 bytes');

  const comprimido = deflateSync(datos, { level: 6 });
  const bloque = PIEZA_BLOQUE[encabezado.t];
  const cuerpo = Buffer.alloc(Math.ceil((4 + comprimido.length) / bloque) * bloque);
  cuerpo.writeUInt32BE(comprimido.length);
  comprimido.copy(cuerpo, 4);

  const medida = Buffer.alloc(2);
  medida.writeUInt16BE(escrito.length);
  const cifrado = cifrar(hmac(base, 'cifrar'), numero, cuerpo);
  const partes = [MARCA, medida, escrito, numero, cifrado];
  return Buffer.concat([...partes, hmac(hmac(base, 'firmar'), ...partes)]);
}

/** Abre una pieza o falla con una frase. `espera` es lo que su encabezado tiene que decir. */
export function descifrarPieza(
  base: Uint8Array,
  datos: Uint8Array,
  espera: Partial<EncabezadoPieza> = {},
): { encabezado: EncabezadoPieza; contenido: Buffer } {
  const pieza = Buffer.from(datos.buffer, datos.byteOffset, datos.length);
  if (pieza.length < MENOR || pieza.length > PIEZA_MAX || !pieza.subarray(0, 4).equals(MARCA))
    throw new Error('no es una pieza de Varemo');

  const medida = pieza.readUInt16BE(MARCA.length);
  const trasEncabezado = ANTES_DEL_ENCABEZADO + medida;
  if (medida < 2 || medida > PIEZA_ENCABEZADO_MAX || trasEncabezado + NUMERO + FIRMA > pieza.length)
    throw new Error('pieza cortada');

  const firmado = pieza.subarray(0, -FIRMA);
  if (!timingSafeEqual(pieza.subarray(-FIRMA), hmac(hmac(base, 'firmar'), firmado)))
    throw new Error('la firma no es de esta llave o la pieza se alteró');

  const encabezado = leerEncabezado(pieza.subarray(ANTES_DEL_ENCABEZADO, trasEncabezado));
  const numero = firmado.subarray(trasEncabezado, trasEncabezado + NUMERO);
  const cifrado = firmado.subarray(trasEncabezado + NUMERO);
  if (cifrado.length === 0 || cifrado.length % PIEZA_BLOQUE[encabezado.t] !== 0)
    throw new Error('el relleno no es el de su tipo');
  const contenido = descomprimir(sinRelleno(cifrar(hmac(base, 'cifrar'), numero, cifrado)));

  for (const [clave, valor] of Object.entries(espera))
    if (encabezado[clave] !== valor) throw new Error(`no es la pieza que se esperaba (${clave})`);
  return { encabezado, contenido };
}

function sinRelleno(cuerpo: Buffer): Buffer {
  const fin = 4 + cuerpo.readUInt32BE();
  if (fin > cuerpo.length || cuerpo.subarray(fin).some(byte => byte !== 0))
    throw new Error('el relleno no es el de su tipo');
  return cuerpo.subarray(4, fin);
}

function descomprimir(comprimido: Buffer): Buffer {
  try {
    // El tope corta a la que se infla sin fin antes de que ocupe más memoria.
    return inflateSync(comprimido, { maxOutputLength: PIEZA_PEDAZO });
  } catch {
    throw new Error('contenido raro');
  }
}
