// Un documento de Word 97 con sólo su texto, como los que publica la Cámara de Diputados (MS-CFB, MS-DOC).
const SECTOR = 512;
const FIN = 0xfffffffe;
const LIBRE = 0xffffffff;
const DEL_FAT = 0xfffffffd;
/** Lo más chico ocupa sectores enteros: así no hace falta la tabla de los chicos. */
const MINIMO = 4096;

const parejo = (datos: Buffer) => {
  const largo = Math.max(MINIMO, Math.ceil(datos.length / SECTOR) * SECTOR);
  return Buffer.concat([datos, Buffer.alloc(largo - datos.length)]);
};

function entrada(
  nombre: string,
  tipo: number,
  inicio: number,
  largo: number,
  hijo = LIBRE,
): Buffer {
  const suya = Buffer.alloc(128);
  suya.write(nombre, 0, 'utf16le');
  suya.writeUInt16LE(nombre ? 2 * (nombre.length + 1) : 0, 64);
  suya.writeUInt8(tipo, 66);
  suya.writeUInt8(1, 67);
  suya.writeUInt32LE(LIBRE, 68);
  suya.writeUInt32LE(LIBRE, 72);
  suya.writeUInt32LE(hijo, 76);
  suya.writeUInt32LE(inicio, 116);
  suya.writeUInt32LE(largo, 120);
  return suya;
}

export function documentoDeWord(texto: string): Buffer {
  const letras = Buffer.from(texto.replaceAll('\n', '\r'), 'utf16le');
  const cuantas = letras.length / 2;
  const fib = Buffer.alloc(1024);
  fib.writeUInt16LE(0xa5ec, 0);
  fib.writeUInt16LE(0x0200, 10);
  fib.writeUInt32LE(cuantas, 0x4c);
  fib.writeUInt32LE(21, 0x1a6);
  const clx = Buffer.alloc(21);
  clx.writeUInt8(2, 0);
  clx.writeUInt32LE(16, 1);
  clx.writeUInt32LE(cuantas, 9);
  clx.writeUInt32LE(fib.length, 15);

  const [palabras, tabla] = [parejo(Buffer.concat([fib, letras])), parejo(clx)];
  const [n, m] = [palabras.length / SECTOR, tabla.length / SECTOR];
  const fat = Buffer.alloc(SECTOR, 0xff);
  fat.writeUInt32LE(DEL_FAT, 0);
  fat.writeUInt32LE(FIN, 4);
  for (let i = 0; i < n + m; i++)
    fat.writeUInt32LE(i === n - 1 || i === n + m - 1 ? FIN : i + 3, 4 * (i + 2));

  const cabeza = Buffer.alloc(SECTOR);
  cabeza.write('d0cf11e0a1b11ae1', 0, 'hex');
  cabeza.writeUInt16LE(0x3e, 24);
  cabeza.writeUInt16LE(3, 26);
  cabeza.writeUInt16LE(0xfffe, 28);
  cabeza.writeUInt16LE(9, 30);
  cabeza.writeUInt16LE(6, 32);
  cabeza.writeUInt32LE(1, 44);
  cabeza.writeUInt32LE(1, 48);
  cabeza.writeUInt32LE(MINIMO, 56);
  cabeza.writeUInt32LE(FIN, 60);
  cabeza.writeUInt32LE(FIN, 68);
  cabeza.fill(0xff, 76);
  cabeza.writeUInt32LE(0, 76);
  const directorio = Buffer.concat([
    entrada('Root Entry', 5, FIN, 0, 1),
    entrada('WordDocument', 2, 2, palabras.length),
    entrada('1Table', 2, 2 + n, tabla.length),
    entrada('', 0, 0, 0),
  ]);
  // Son hermanas: de la primera se llega a la segunda.
  directorio.writeUInt32LE(2, 128 + 68);
  return Buffer.concat([cabeza, fat, directorio, palabras, tabla]);
}
