// Cómo es por dentro una pieza cifrada: «PZA1», la medida del encabezado, el encabezado, el número al azar, el cuerpo y la
// firma. Las cuentas de cifrar y firmar las hace quien la abre: la aplicación con Node, y el celular con su navegador.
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

/** Para qué sirve lo que viaja: cada uso y cada época tienen su llave. */
export type Uso = 'vista' | 'decision' | 'conteo' | 'celular';
export const llaveDeUso = (uso: Uso, epoca: number): string => `varemo:${uso}:e${epoca}`;

/** De la llave de un uso salen tres: el HMAC de cada palabra. */
export type Llave = 'cifrar' | 'firmar' | 'nombrar';

const MARCA = Uint8Array.from('PZA1', letra => letra.charCodeAt(0));
const ANTES_DEL_ENCABEZADO = MARCA.length + 2;
export const NUMERO = 16;
const FIRMA = 32;
const MENOR = ANTES_DEL_ENCABEZADO + 2 + NUMERO + FIRMA;

const deAscii = (texto: string) => Uint8Array.from(texto, letra => letra.charCodeAt(0));
const enAscii = (bytes: Uint8Array) => String.fromCharCode(...bytes);

export function unir(...partes: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const todo = new Uint8Array(partes.reduce((suma, { length }) => suma + length, 0));
  let desde = 0;
  for (const parte of partes) {
    todo.set(parte, desde);
    desde += parte.length;
  }
  return todo;
}

/** Lo que se firma para saber cómo se llama una pieza: el mismo nombre para lo mismo, sea cual sea su versión. */
export function paraNombrar(encabezado: EncabezadoPieza): string {
  const { v: _version, ...identifica } = encabezado;
  return `pieza\n${encabezadoPieza(identifica)}\n`;
}

export const nombreDe = (firma: Uint8Array): string =>
  Array.from(firma.subarray(0, 16), uno => uno.toString(16).padStart(2, '0')).join('');

/** Lo que va antes de lo cifrado. */
export function principioDe(encabezado: EncabezadoPieza, numero: Uint8Array): Uint8Array {
  if (numero.length !== NUMERO) throw new Error('el número al azar es de 16 bytes');
  const escrito = deAscii(encabezadoPieza(encabezado));
  const medida = Uint8Array.of(escrito.length >> 8, escrito.length & 255);
  return unir(MARCA, medida, escrito, numero);
}

const vistaDe = ({ buffer, byteOffset, byteLength }: Uint8Array) =>
  new DataView(buffer, byteOffset, byteLength);

/** Lo comprimido con su medida y su relleno. */
export function conRelleno(
  { t }: EncabezadoPieza,
  comprimido: Uint8Array,
): Uint8Array<ArrayBuffer> {
  const bloque = PIEZA_BLOQUE[t];
  const cuerpo = new Uint8Array(Math.ceil((4 + comprimido.length) / bloque) * bloque);
  vistaDe(cuerpo).setUint32(0, comprimido.length);
  cuerpo.set(comprimido, 4);
  return cuerpo;
}

export function sinRelleno(cuerpo: Uint8Array): Uint8Array {
  const fin = 4 + vistaDe(cuerpo).getUint32(0);
  if (fin > cuerpo.length || cuerpo.subarray(fin).some(byte => byte !== 0))
    throw new Error('el relleno no es el de su tipo');
  return cuerpo.subarray(4, fin);
}

export interface PiezaPartida {
  firmado: Uint8Array;
  firma: Uint8Array;
  /** Se lee hasta que la firma resultó buena. */
  leer(espera: Partial<EncabezadoPieza>): {
    encabezado: EncabezadoPieza;
    numero: Uint8Array;
    cifrado: Uint8Array;
  };
}

/** Falla con una frase si no tiene la forma de una pieza. */
export function partirPieza(pieza: Uint8Array): PiezaPartida {
  if (
    pieza.length < MENOR ||
    pieza.length > PIEZA_MAX ||
    !MARCA.every((byte, i) => pieza[i] === byte)
  )
    throw new Error('no es una pieza de Varemo');
  const medida = vistaDe(pieza).getUint16(MARCA.length);
  const trasEncabezado = ANTES_DEL_ENCABEZADO + medida;
  if (medida < 2 || medida > PIEZA_ENCABEZADO_MAX || trasEncabezado + NUMERO + FIRMA > pieza.length)
    throw new Error('pieza cortada');
  const firmado = pieza.subarray(0, -FIRMA);
  return {
    firmado,
    firma: pieza.subarray(-FIRMA),
    leer(espera) {
      const encabezado = leerEncabezado(
        enAscii(pieza.subarray(ANTES_DEL_ENCABEZADO, trasEncabezado)),
      );
      const cifrado = firmado.subarray(trasEncabezado + NUMERO);
      if (cifrado.length === 0 || cifrado.length % PIEZA_BLOQUE[encabezado.t] !== 0)
        throw new Error('el relleno no es el de su tipo');
      for (const [clave, valor] of Object.entries(espera))
        if (encabezado[clave] !== valor)
          throw new Error(`no es la pieza que se esperaba (${clave})`);
      return {
        encabezado,
        numero: firmado.subarray(trasEncabezado, trasEncabezado + NUMERO),
        cifrado,
      };
    },
  };
}

/** Combina ahí mismo los bytes con esa parte de la corriente; hacerlo otra vez los devuelve. */
export function combinar(datos: Uint8Array, corriente: Uint8Array, desde: number): void {
  const hasta = desde + corriente.length;
  // De cuatro en cuatro bytes; los sueltos del final, uno por uno.
  const enteros = corriente.length >> 2;
  const a = new Uint32Array(datos.buffer, datos.byteOffset + desde, enteros);
  const b = new Uint32Array(corriente.buffer, corriente.byteOffset, enteros);
  for (let i = 0; i < enteros; i++) a[i]! ^= b[i]!;
  for (let i = desde + enteros * 4; i < hasta; i++) datos[i]! ^= corriente[i - desde]!;
}

/** El primer bloque de la corriente va aparte; los demás salen de corrido. */
export const BLOQUE = 32;
