// Las mismas piezas cifradas que las compus, con las cuentas del navegador. Las llaves entran una vez, al emparejar, y de
// ahí en adelante sólo se usan: ningún guion las puede leer, ni los de esta página.
import type { EncabezadoPieza } from '../../app/cimientos/nube/comun/encabezado.ts';
import {
  BLOQUE,
  combinar,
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
  unir,
} from '../../app/cimientos/nube/comun/piezas.ts';

type Bytes = Uint8Array<ArrayBuffer>;

/** Las de un uso y una época. `corriente` es la de cifrar, para sacarla de corrido. */
export type Llaves = Record<Llave | 'corriente', CryptoKey>;

const HMAC = { name: 'HMAC', hash: 'SHA-256' };
export const enBytes = (texto: string): Bytes => new TextEncoder().encode(texto);
const copia = (bytes: Uint8Array): Bytes => new Uint8Array(bytes);

const deHmac = (llave: Bytes) => crypto.subtle.importKey('raw', llave, HMAC, false, ['sign']);
const firmar = async (llave: CryptoKey, dicho: Uint8Array): Promise<Bytes> =>
  new Uint8Array(await crypto.subtle.sign('HMAC', llave, copia(dicho)));

export const enLetra = (bytes: Uint8Array): string => new TextDecoder().decode(bytes);
export const enHex = (bytes: Uint8Array): string =>
  Array.from(bytes, uno => uno.toString(16).padStart(2, '0')).join('');
/** La identidad de algo que sale de aquí. */
export const alAzar = (): string => enHex(crypto.getRandomValues(new Uint8Array(16)));

export const deHex = (hex: string): Bytes =>
  Uint8Array.from(hex.match(/../g) ?? [], par => Number.parseInt(par, 16));

export function deBase64(texto: string): Bytes {
  return Uint8Array.from(atob(texto), letra => letra.charCodeAt(0));
}

export function enBase64(bytes: Uint8Array): string {
  let texto = '';
  // Por tramos: los argumentos de una función tienen tope.
  for (let i = 0; i < bytes.length; i += 32_768)
    texto += String.fromCharCode(...bytes.subarray(i, i + 32_768));
  return btoa(texto);
}

export async function llavesDe(base: Bytes): Promise<Llaves> {
  const madre = await deHmac(base);
  const hija = (cual: Llave) => firmar(madre, enBytes(cual));
  const [cifrar, deFirmar, nombrar] = await Promise.all([
    hija('cifrar'),
    hija('firmar'),
    hija('nombrar'),
  ]);
  return {
    cifrar: await deHmac(cifrar!),
    firmar: await deHmac(deFirmar!),
    nombrar: await deHmac(nombrar!),
    corriente: await crypto.subtle.importKey('raw', cifrar!, 'PBKDF2', false, ['deriveBits']),
  };
}

/** La llave que abre lo que la compu dejó para este celular, hecha del secreto de su código. */
export const llavesDelCodigo = async (secreto: string, epoca: number): Promise<Llaves> =>
  llavesDe(await firmar(await deHmac(enBytes(secreto)), enBytes(llaveDeUso('celular', epoca))));

async function cifrarBytes(llaves: Llaves, numero: Uint8Array, datos: Uint8Array): Promise<Bytes> {
  const salida = copia(datos);
  const primero = await firmar(llaves.cifrar, unir(numero, new Uint8Array(4)));
  combinar(salida, primero.subarray(0, Math.min(BLOQUE, salida.length)), 0);
  if (salida.length > BLOQUE) {
    const como = { name: 'PBKDF2', hash: 'SHA-256', salt: copia(numero), iterations: 1 };
    const largo = 8 * (salida.length - BLOQUE);
    const demas = await crypto.subtle.deriveBits(como, llaves.corriente, largo);
    combinar(salida, new Uint8Array(demas), BLOQUE);
  }
  return salida;
}

async function pasar(datos: Uint8Array, por: GenericTransformStream): Promise<Bytes> {
  const partes: Uint8Array[] = [];
  let medida = 0;
  const salida = new Blob([copia(datos)])
    .stream()
    .pipeThrough(por as ReadableWritablePair<Bytes, Bytes>);
  const lector = salida.getReader();
  for (let parte = await lector.read(); !parte.done; parte = await lector.read()) {
    medida += parte.value.length;
    if (medida > PIEZA_PEDAZO) throw new Error('contenido raro');
    partes.push(parte.value);
  }
  return unir(...partes);
}

export async function cifrarPieza(
  llaves: Llaves,
  encabezado: EncabezadoPieza,
  contenido: string,
): Promise<string> {
  const numero = crypto.getRandomValues(new Uint8Array(NUMERO));
  const comprimido = await pasar(enBytes(contenido), new CompressionStream('deflate'));
  const cifrado = await cifrarBytes(llaves, numero, conRelleno(encabezado, comprimido));
  const pieza = unir(principioDe(encabezado, numero), cifrado);
  return enBase64(unir(pieza, await firmar(llaves.firmar, pieza)));
}

/** Abre una pieza o falla con una frase. `espera` es lo que su encabezado tiene que decir. */
export async function abrirPieza(
  llaves: Llaves,
  pieza: string,
  espera: Partial<EncabezadoPieza>,
): Promise<Bytes> {
  const { firma, firmado, leer } = partirPieza(deBase64(pieza));
  const suya = await firmar(llaves.firmar, firmado);
  if (!suya.every((byte, i) => byte === firma[i]))
    throw new Error('la firma no es de esta llave o la pieza se alteró');
  const { cifrado, numero } = leer(espera);
  const cuerpo = await cifrarBytes(llaves, numero, cifrado);
  return pasar(sinRelleno(cuerpo), new DecompressionStream('deflate'));
}

export const nombrePieza = async (
  llaves: Llaves,
  encabezado: EncabezadoPieza,
  contenido: Uint8Array,
): Promise<string> =>
  nombreDe(await firmar(llaves.nombrar, unir(enBytes(paraNombrar(encabezado)), contenido)));
