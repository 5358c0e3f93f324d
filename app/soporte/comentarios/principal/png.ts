// Abrir la foto de la ventana y volver a cerrarla sin que toque el disco. Sólo entiende las que da el
// navegador: de 8 bits por canal, con o sin transparencia y sin entrelazar.
import { setImmediate as turno } from 'node:timers/promises';
import { promisify } from 'node:util';
import { deflate, inflate } from 'node:zlib';

export interface Mapa {
  ancho: number;
  alto: number;
  /** Cuatro octetos por píxel, renglón tras renglón. */
  datos: Uint8Array;
}

const FIRMA = Buffer.from('89504e470d0a1a0a', 'hex');
/** Los canales de cada clase de color. */
const CANALES: Readonly<Record<number, number>> = { 2: 3, 6: 4 };
/** Cada cuántos renglones se deja pasar a los demás. */
const TRAMO = 64;

const TABLA = Uint32Array.from({ length: 256 }, (_, n) => {
  let c = n;
  for (let i = 0; i < 8; i++) c = c & 1 ? (c >>> 1) ^ 0xedb88320 : c >>> 1;
  return c;
});
const crc = (datos: Uint8Array): number => {
  let c = 0xffffffff;
  for (const octeto of datos) c = TABLA[(c ^ octeto) & 0xff]! ^ (c >>> 8);
  return (c ^ 0xffffffff) >>> 0;
};

function partes(png: Buffer): { cabeza: Buffer; cuerpo: Buffer } {
  if (!png.subarray(0, FIRMA.length).equals(FIRMA)) throw new Error('no es un PNG');
  let cabeza: Buffer | null = null;
  const cuerpos: Buffer[] = [];
  for (let i = FIRMA.length; i + 12 <= png.length; ) {
    const largo = png.readUInt32BE(i);
    const clase = png.toString('latin1', i + 4, i + 8);
    const datos = png.subarray(i + 8, i + 8 + largo);
    if (clase === 'IHDR') cabeza = datos;
    if (clase === 'IDAT') cuerpos.push(datos);
    i += largo + 12;
  }
  if (!cabeza || cuerpos.length === 0) throw new Error('el PNG viene cortado');
  return { cabeza, cuerpo: Buffer.concat(cuerpos) };
}

/** El de los tres vecinos que más se parece a lo que se esperaría. */
function paeth(izquierda: number, arriba: number, esquina: number): number {
  const espera = izquierda + arriba - esquina;
  const a = Math.abs(espera - izquierda);
  const b = Math.abs(espera - arriba);
  const c = Math.abs(espera - esquina);
  return a <= b && a <= c ? izquierda : b <= c ? arriba : esquina;
}

/** Cada renglón viene como lo que cambió de sus vecinos: aquí vuelve a ser él, en su lugar. */
function deshacer(filtro: number, r: Uint8Array, arriba: Uint8Array, canales: number): void {
  const izquierda = (i: number) => (i < canales ? 0 : r[i - canales]!);
  const esquina = (i: number) => (i < canales ? 0 : arriba[i - canales]!);
  if (filtro === 1) for (let i = canales; i < r.length; i++) r[i]! += r[i - canales]!;
  else if (filtro === 2) for (let i = 0; i < r.length; i++) r[i]! += arriba[i]!;
  else if (filtro === 3)
    for (let i = 0; i < r.length; i++) r[i]! += (izquierda(i) + arriba[i]!) >> 1;
  else if (filtro === 4)
    for (let i = 0; i < r.length; i++) r[i]! += paeth(izquierda(i), arriba[i]!, esquina(i));
}

export async function abrirPng(png: Uint8Array): Promise<Mapa> {
  const { cabeza, cuerpo } = partes(Buffer.from(png.buffer, png.byteOffset, png.byteLength));
  const [ancho, alto] = [cabeza.readUInt32BE(0), cabeza.readUInt32BE(4)];
  const canales = CANALES[cabeza[9]!];
  if (cabeza[8] !== 8 || !canales || cabeza[12] !== 0) throw new Error('es un PNG de otra clase');
  const largo = ancho * canales;
  const renglones = await promisify(inflate)(cuerpo);
  if (renglones.length < (largo + 1) * alto) throw new Error('el PNG viene cortado');
  const datos = new Uint8Array(ancho * alto * 4).fill(255);
  let arriba: Uint8Array = new Uint8Array(largo);
  for (let y = 0; y < alto; y++) {
    if (y % TRAMO === 0) await turno();
    const inicio = y * (largo + 1);
    const renglon = renglones.subarray(inicio + 1, inicio + 1 + largo);
    deshacer(renglones[inicio]!, renglon, arriba, canales);
    arriba = renglon;
    const en = y * ancho * 4;
    if (canales === 4) datos.set(renglon, en);
    else
      for (let i = 0, j = en; i < largo; i += 3, j += 4) {
        datos[j] = renglon[i]!;
        datos[j + 1] = renglon[i + 1]!;
        datos[j + 2] = renglon[i + 2]!;
      }
  }
  return { ancho, alto, datos };
}

function parte(clase: string, datos: Uint8Array): Buffer {
  const adentro = Buffer.concat([Buffer.from(clase, 'latin1'), datos]);
  const [largo, cuenta] = [Buffer.alloc(4), Buffer.alloc(4)];
  largo.writeUInt32BE(datos.length);
  cuenta.writeUInt32BE(crc(adentro));
  return Buffer.concat([largo, adentro, cuenta]);
}

/** Cada renglón va como lo que cambió del de arriba: así una pantalla ocupa la tercera parte. */
export async function cerrarPng({ ancho, alto, datos }: Mapa): Promise<Buffer> {
  const largo = ancho * 4;
  const renglones = Buffer.alloc((largo + 1) * alto);
  for (let y = 0; y < alto; y++) {
    if (y % TRAMO === 0) await turno();
    const en = y * (largo + 1);
    renglones[en] = 2;
    for (let i = 0; i < largo; i++)
      renglones[en + 1 + i] = datos[y * largo + i]! - (y > 0 ? datos[(y - 1) * largo + i]! : 0);
  }
  const cabeza = Buffer.from([...Array(8).fill(0), 8, 6, 0, 0, 0]);
  cabeza.writeUInt32BE(ancho, 0);
  cabeza.writeUInt32BE(alto, 4);
  // Con más empeño tarda cuatro veces más y ahorra la décima parte.
  const cuerpo = await promisify(deflate)(renglones, { level: 4 });
  const fin = parte('IEND', new Uint8Array());
  return Buffer.concat([FIRMA, parte('IHDR', cabeza), parte('IDAT', cuerpo), fin]);
}
