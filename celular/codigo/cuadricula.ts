// De la cuadrícula de un código QR a su texto. Lee los que hace la compu: texto en bytes y corrección de nivel M.
import { corregir } from './reed_solomon.ts';

export type Oscura = (x: number, y: number) => boolean;

// De cada versión, desde la 1: cuántos bytes de corrección lleva cada bloque, y en cuántos bloques se parte.
const CORRECCION = [10, 16, 26, 18, 24, 16, 18, 22, 22, 26];
const BLOQUES = [1, 1, 1, 2, 2, 4, 4, 4, 5, 5];
const MASCARA_DEL_FORMATO = 0x5412;

export const ladoDe = (version: number): number => version * 4 + 17;
export const esVersion = (version: number): boolean => version >= 1 && version <= CORRECCION.length;

/** En qué renglones y columnas van los cuadros chicos que enderezan la imagen. */
export function centrosDe(version: number): number[] {
  if (version === 1) return [];
  const [cuantos, lado] = [Math.floor(version / 7) + 2, ladoDe(version)];
  const paso = Math.floor((version * 4 + cuantos * 2 + 1) / (cuantos * 2 - 2)) * 2;
  const demas = Array.from({ length: cuantos - 1 }, (_, i) => lado - 7 - paso * i);
  return [6, ...demas.reverse()];
}

function esFija(version: number): Oscura {
  const [lado, centros] = [ladoDe(version), centrosDe(version)];
  const ultimo = centros.at(-1);
  const enCentro = (x: number, y: number) =>
    centros.some(cx =>
      centros.some(
        cy =>
          !((cx === 6 && cy === 6) || (cx === 6 && cy === ultimo) || (cx === ultimo && cy === 6)) &&
          Math.abs(x - cx) <= 2 &&
          Math.abs(y - cy) <= 2,
      ),
    );
  return (x, y) =>
    x === 6 ||
    y === 6 ||
    (x < 9 && y < 9) ||
    (x < 9 && y >= lado - 8) ||
    (x >= lado - 8 && y < 9) ||
    (version >= 7 && ((x >= lado - 11 && y < 6) || (y >= lado - 11 && x < 6))) ||
    enCentro(x, y);
}

/** El formato con los bits que dejan corregirlo. */
function formatoDe(dicho: number): number {
  let residuo = dicho << 10;
  for (let i = 14; i >= 10; i--) if ((residuo >> i) & 1) residuo ^= 0x537 << (i - 10);
  return ((dicho << 10) | residuo) ^ MASCARA_DEL_FORMATO;
}

const unos = (bits: number): number => {
  let suma = 0;
  for (let quedan = bits; quedan; quedan &= quedan - 1) suma++;
  return suma;
};

/** Viene dos veces; vale la que menos se parezca a otra cosa. Null si no es del nivel M. */
function mascaraDe(oscura: Oscura, lado: number): number | null {
  const arriba = [
    ...[0, 1, 2, 3, 4, 5, 7, 8].map(y => [8, y] as const),
    ...[7, 5, 4, 3, 2, 1, 0].map(x => [x, 8] as const),
  ];
  const orillas = [
    ...Array.from({ length: 8 }, (_, i) => [lado - 1 - i, 8] as const),
    ...Array.from({ length: 7 }, (_, i) => [8, lado - 7 + i] as const),
  ];
  const leidos = [arriba, orillas].map(lugares =>
    lugares.reduce((bits, [x, y], i) => bits | (Number(oscura(x, y)) << i), 0),
  );
  let [mejor, falla] = [-1, 4];
  for (let dicho = 0; dicho < 32; dicho++)
    for (const leido of leidos) {
      const suya = unos(formatoDe(dicho) ^ leido);
      if (suya < falla) [mejor, falla] = [dicho, suya];
    }
  return mejor >= 0 && mejor >> 3 === 0 ? mejor : null;
}

function tapa(mascara: number, x: number, y: number): boolean {
  const producto = (x * y) % 2;
  const tercio = (x * y) % 3;
  switch (mascara) {
    case 0:
      return (x + y) % 2 === 0;
    case 1:
      return y % 2 === 0;
    case 2:
      return x % 3 === 0;
    case 3:
      return (x + y) % 3 === 0;
    case 4:
      return (Math.floor(x / 3) + Math.floor(y / 2)) % 2 === 0;
    case 5:
      return producto + tercio === 0;
    case 6:
      return (producto + tercio) % 2 === 0;
    default:
      return (((x + y) % 2) + tercio) % 2 === 0;
  }
}

/** De dos en dos columnas desde la derecha, subiendo y bajando. */
function bytesDe(oscura: Oscura, version: number, mascara: number): number[] {
  const [lado, fija] = [ladoDe(version), esFija(version)];
  const bytes: number[] = [];
  let [byte, bits] = [0, 0];
  let sube = true;
  for (let derecha = lado - 1; derecha > 0; derecha -= 2) {
    if (derecha === 6) derecha--;
    for (let i = 0; i < lado; i++) {
      const y = sube ? lado - 1 - i : i;
      for (const x of [derecha, derecha - 1]) {
        if (fija(x, y)) continue;
        byte = (byte << 1) | Number(oscura(x, y) !== tapa(mascara, x, y));
        if (++bits % 8 === 0) {
          bytes.push(byte);
          byte = 0;
        }
      }
    }
    sube = !sube;
  }
  return bytes;
}

/** Cada bloque por su lado, ya corregido, y sólo sus datos. */
function datosDe(bytes: readonly number[], version: number): number[] | null {
  const [cuantos, correccion] = [BLOQUES[version - 1]!, CORRECCION[version - 1]!];
  const deDatos = bytes.length - cuantos * correccion;
  const corto = Math.floor(deDatos / cuantos);
  const largos = deDatos % cuantos;
  const medidas = Array.from({ length: cuantos }, (_, i) => corto + Number(i >= cuantos - largos));
  const bloques = medidas.map(medida => new Uint8Array(medida + correccion));
  let van = 0;
  for (let i = 0; i <= corto; i++)
    for (const [cual, medida] of medidas.entries())
      if (i < medida) bloques[cual]![i] = bytes[van++]!;
  for (let i = 0; i < correccion; i++)
    for (const [cual, medida] of medidas.entries()) bloques[cual]![medida + i] = bytes[van++]!;
  if (!bloques.every(bloque => corregir(bloque, correccion))) return null;
  return bloques.flatMap((bloque, cual) => [...bloque.subarray(0, medidas[cual])]);
}

/** Null si no se pudo leer, o es de otra clase. */
export function textoDe(oscura: Oscura, version: number): string | null {
  const mascara = mascaraDe(oscura, ladoDe(version));
  const datos = mascara === null ? null : datosDe(bytesDe(oscura, version, mascara), version);
  if (!datos) return null;
  const bits = datos.map(byte => byte.toString(2).padStart(8, '0')).join('');
  const medida = version < 10 ? 8 : 16;
  if (!bits.startsWith('0100')) return null;
  const largo = Number.parseInt(bits.slice(4, 4 + medida), 2);
  const dichos = bits.slice(4 + medida, 4 + medida + 8 * largo).match(/.{8}/g) ?? [];
  if (dichos.length !== largo) return null;
  return new TextDecoder().decode(Uint8Array.from(dichos, uno => Number.parseInt(uno, 2)));
}
