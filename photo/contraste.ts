// Cuánto se distingue cada texto de lo que tiene detrás, medido en la foto: ahí ya están el cielo, los
// vidrios y los degradados como los ve una persona.
import { inflateSync } from 'node:zlib';
import { type Color, rgba, sobre } from './botones_foto.ts';
import type { Letra } from './hallazgos.ts';

export interface Imagen {
  ancho: number;
  alto: number;
  /** Cuántos valores tiene cada punto. */
  canales: number;
  puntos: Uint8Array;
}

const MINIMO = 4.5;
const DE_UN_ICONO = 3;

/** Una fila, que va escrita como la diferencia con lo que tiene a su izquierda, arriba o en la esquina. */
function descifrar(
  crudo: Uint8Array,
  desde: number,
  puntos: Uint8Array,
  a: number,
  fila: number,
  canales: number,
): void {
  const filtro = crudo[desde];
  const de = desde + 1;
  // Las de la ventana van todas contra lo de arriba: ese camino es corto.
  if (filtro === 2 && a > 0) {
    for (let x = 0; x < fila; x++) puntos[a + x] = crudo[de + x]! + puntos[a + x - fila]!;
    return;
  }
  for (let x = 0; x < fila; x++) {
    const izquierda = x >= canales ? puntos[a + x - canales]! : 0;
    const arriba = a > 0 ? puntos[a + x - fila]! : 0;
    let suma = 0;
    if (filtro === 2) suma = arriba;
    else if (filtro === 3) suma = (izquierda + arriba) >> 1;
    else if (filtro === 4) {
      const esquina = x >= canales && a > 0 ? puntos[a + x - fila - canales]! : 0;
      const [di, da] = [Math.abs(arriba - esquina), Math.abs(izquierda - esquina)];
      const dos = Math.abs(izquierda + arriba - 2 * esquina);
      suma = di <= da && di <= dos ? izquierda : da <= dos ? arriba : esquina;
    }
    puntos[a + x] = crudo[de + x]! + suma;
  }
}

/** Lee una foto PNG como las que da la ventana: de 8 bits y sin entrelazar. */
export function leerPng(png: Uint8Array): Imagen {
  const archivo = Buffer.from(png.buffer, png.byteOffset, png.byteLength);
  const ancho = archivo.readUInt32BE(16);
  const alto = archivo.readUInt32BE(20);
  const canales = archivo[25] === 6 ? 4 : 3;
  const partes: Buffer[] = [];
  for (let i = 8; i < archivo.length; ) {
    const largo = archivo.readUInt32BE(i);
    if (archivo.toString('latin1', i + 4, i + 8) === 'IDAT')
      partes.push(archivo.subarray(i + 8, i + 8 + largo));
    i += largo + 12;
  }
  const crudo = inflateSync(Buffer.concat(partes));
  const fila = ancho * canales;
  const puntos = new Uint8Array(fila * alto);
  for (let y = 0; y < alto; y++) descifrar(crudo, y * (fila + 1), puntos, y * fila, fila, canales);
  return { ancho, alto, canales, puntos };
}

/** El color que más se repite alrededor de un texto: adentro pueden ser más los puntos de su letra. */
function fondo({ ancho, alto, canales, puntos }: Imagen, letra: Letra, escala: number): Color {
  const entre = (valor: number, tope: number) =>
    Math.max(0, Math.min(tope - 1, Math.round(valor * escala)));
  const [x1, x2] = [entre(letra.x - 1, ancho), entre(letra.x + letra.ancho + 1, ancho)];
  // Un punto más adentro: a un texto a medio desplazar lo corta la orilla de su tarjeta, que brilla.
  const [y1, y2] = [entre(letra.y + 1, alto), entre(letra.y + letra.alto, alto) - 1];
  const grupos = new Map<number, [n: number, r: number, g: number, b: number]>();
  let mayor: [number, number, number, number] = [1, 0, 0, 0];
  const contar = (x: number, y: number) => {
    const i = (y * ancho + x) * canales;
    const [r, g, b] = [puntos[i]!, puntos[i + 1]!, puntos[i + 2]!];
    const cual = ((r >> 4) << 8) | ((g >> 4) << 4) | (b >> 4);
    const grupo = grupos.get(cual) ?? [0, 0, 0, 0];
    grupos.set(cual, grupo);
    grupo[0]++;
    grupo[1] += r;
    grupo[2] += g;
    grupo[3] += b;
    if (grupo[0] > mayor[0]) mayor = grupo;
  };
  for (let x = x1; x <= x2; x++) for (const y of [y1, y2]) contar(x, y);
  for (let y = y1; y <= y2; y++) for (const x of [x1, x2]) contar(x, y);
  const [n, r, g, b] = mayor;
  return { r: r / n, g: g / n, b: b / n, a: 1 };
}

function luz({ r, g, b }: Color): number {
  const [lr, lg, lb] = [r, g, b].map(valor => {
    const v = valor / 255;
    return v <= 0.04045 ? v / 12.92 : ((v + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * lr + 0.7152 * lg + 0.0722 * lb;
}

export function contraste(uno: Color, otro: Color): number {
  const [claro, oscuro] = [luz(uno), luz(otro)].sort((a, b) => b - a) as [number, number];
  return (claro + 0.05) / (oscuro + 0.05);
}

/** Los textos que apenas se distinguen; `escala` son los puntos de la foto por cada uno de la página. */
export function pocoContraste(foto: Imagen, letras: readonly Letra[], escala: number): string[] {
  return letras.flatMap(letra => {
    const detras = fondo(foto, letra, escala);
    const suyo = rgba(letra.color);
    if (!suyo) return [];
    const visto = contraste(sobre({ ...suyo, a: suyo.a * letra.opacidad }, detras), detras);
    const minimo = letra.esIcono ? DE_UN_ICONO : MINIMO;
    return visto < minimo - 0.05 ? [`contraste de ${visto.toFixed(1)}: «${letra.texto}»`] : [];
  });
}
