// El idioma binario del navegador (CBOR, como él lo escribe): un archivo viaja tal como es, sin volverse
// texto. Cada objeto y cada lista va en un sobre que dice cuánto mide.

const SOBRE = Buffer.from([0xd8, 24, 0x5a, 0, 0, 0, 0]);
const BINARIO = 0xd6;
const LISTA = 0x9f;
const OBJETO = 0xbf;
const FALSO = 0xf4;
const VERDADERO = 0xf5;
const NULO = 0xf6;
const DECIMAL = 0xfb;
const FIN = 0xff;
const ENTERO = 0x7fffffff;

/** Lo que empieza cada dato: su clase y un número, que es él mismo o lo que mide lo que sigue. */
function cabeza(clase: number, n: number): Buffer {
  if (n < 24) return Buffer.from([(clase << 5) | n]);
  const larga = Buffer.from([(clase << 5) | 26, 0, 0, 0, 0]);
  larga.writeUInt32BE(n, 1);
  return larga;
}

function numero(n: number): Buffer {
  if (Number.isInteger(n) && Math.abs(n) <= ENTERO) return n < 0 ? cabeza(1, -1 - n) : cabeza(0, n);
  const decimal = Buffer.alloc(9, DECIMAL);
  decimal.writeDoubleBE(n, 1);
  return decimal;
}

const texto = (dicho: string): Buffer[] => {
  const bytes = Buffer.from(dicho);
  return [cabeza(3, bytes.length), bytes];
};

function enSobre(clase: number, dentro: Buffer[]): Buffer[] {
  const sobre = Buffer.from(SOBRE);
  const mide = dentro.reduce((suma, { length }) => suma + length, 2);
  sobre.writeUInt32BE(mide, SOBRE.length - 4);
  return [sobre, Buffer.from([clase]), ...dentro, Buffer.from([FIN])];
}

function partes(dato: unknown): Buffer[] {
  if (typeof dato === 'string') return texto(dato);
  if (typeof dato === 'number') return [numero(dato)];
  if (typeof dato === 'boolean') return [Buffer.from([dato ? VERDADERO : FALSO])];
  if (dato === null || dato === undefined) return [Buffer.from([NULO])];
  if (Buffer.isBuffer(dato)) return [Buffer.from([BINARIO]), cabeza(2, dato.length), dato];
  if (Array.isArray(dato)) return enSobre(LISTA, dato.flatMap(partes));
  // Lo que no se dio no existe: no se vuelve un null.
  const dados = Object.entries(dato).filter(([, valor]) => valor !== undefined);
  return enSobre(
    OBJETO,
    dados.flatMap(([nombre, valor]) => [...texto(nombre), ...partes(valor)]),
  );
}

/** En pedazos: un archivo grande no se copia para mandarlo. */
export const escribir = (mensaje: Record<string, unknown>): Buffer[] => partes(mensaje);

/** Cuántos bytes hacen falta para tener entero el mensaje que empieza ahí, o para saberlo. */
export const mide = (bytes: Buffer): number =>
  SOBRE.length + (bytes.length < SOBRE.length ? 0 : bytes.readUInt32BE(SOBRE.length - 4));

/** El mensaje que empieza ahí. */
export function leer(bytes: Buffer): Record<string, unknown> {
  let lugar = 0;

  function tomar(cuantos: number): Buffer {
    lugar += cuantos;
    return bytes.subarray(lugar - cuantos, lugar);
  }
  function largo(corto: number): number {
    if (corto < 24) return corto;
    const suyo = tomar(1 << (corto - 24));
    return suyo.length === 8 ? Number(suyo.readBigUInt64BE()) : suyo.readUIntBE(0, suyo.length);
  }
  const acabo = () => {
    if (bytes[lugar] !== FIN) return false;
    lugar++;
    return true;
  };

  function dato(): unknown {
    const byte = tomar(1)[0]!;
    if (byte === SOBRE[0]) {
      tomar(SOBRE.length - 1);
      return dato();
    }
    if (byte === OBJETO) {
      const objeto: Record<string, unknown> = {};
      while (!acabo()) objeto[dato() as string] = dato();
      return objeto;
    }
    if (byte === LISTA) {
      const lista: unknown[] = [];
      while (!acabo()) lista.push(dato());
      return lista;
    }
    if (byte === BINARIO) return tomar(largo(tomar(1)[0]! & 31));
    if (byte === DECIMAL) return tomar(8).readDoubleBE();
    if (byte === VERDADERO || byte === FALSO) return byte === VERDADERO;
    if (byte === NULO) return null;
    const n = largo(byte & 31);
    const clase = byte >> 5;
    if (clase === 0) return n;
    if (clase === 1) return -1 - n;
    // Un texto con letras de fuera del inglés puede venir como el navegador lo guarda.
    return tomar(n).toString(clase === 2 ? 'utf16le' : 'utf8');
  }

  return dato() as Record<string, unknown>;
}
