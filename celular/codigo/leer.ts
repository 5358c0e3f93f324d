// Hallar un código QR en lo que ve la cámara, aunque esté de lado o con un reflejo. No todos los celulares traen con qué.
import { centrosDe, esVersion, ladoDe, type Oscura, textoDe } from './cuadricula.ts';

/** Una imagen en grises, un byte por punto. */
export interface Gris {
  ancho: number;
  alto: number;
  puntos: Uint8Array;
}

type Punto = readonly [x: number, y: number];
interface Esquina {
  x: number;
  y: number;
  /** Cuánto mide cada cuadrito. */
  modulo: number;
  veces: number;
}

export function enGris({ data, height: alto, width: ancho }: ImageData): Gris {
  const puntos = new Uint8Array(ancho * alto);
  for (let i = 0, j = 0; i < puntos.length; i++, j += 4)
    puntos[i] = (data[j]! * 3 + data[j + 1]! * 6 + data[j + 2]!) / 10;
  return { ancho, alto, puntos };
}

/** Qué es oscuro, contra lo que hay alrededor: una sombra a la mitad no lo cambia. */
function oscuros({ alto, ancho, puntos }: Gris): Uint8Array {
  const sumas = new Uint32Array((ancho + 1) * (alto + 1));
  for (let y = 0; y < alto; y++) {
    let renglon = 0;
    for (let x = 0; x < ancho; x++) {
      renglon += puntos[y * ancho + x]!;
      sumas[(y + 1) * (ancho + 1) + x + 1] = sumas[y * (ancho + 1) + x + 1]! + renglon;
    }
  }
  const cerca = Math.max(8, Math.round(Math.min(ancho, alto) / 12));
  const salida = new Uint8Array(ancho * alto);
  for (let y = 0; y < alto; y++) {
    const [arriba, abajo] = [Math.max(0, y - cerca), Math.min(alto, y + cerca + 1)];
    for (let x = 0; x < ancho; x++) {
      const [antes, luego] = [Math.max(0, x - cerca), Math.min(ancho, x + cerca + 1)];
      const suma =
        sumas[abajo * (ancho + 1) + luego]! -
        sumas[arriba * (ancho + 1) + luego]! -
        sumas[abajo * (ancho + 1) + antes]! +
        sumas[arriba * (ancho + 1) + antes]!;
      const media = suma / ((abajo - arriba) * (luego - antes));
      salida[y * ancho + x] = Number(puntos[y * ancho + x]! < media * 0.92);
    }
  }
  return salida;
}

/** Uno, uno, tres, uno, uno: así se ve una esquina por donde se le pase una línea. */
function esEsquina(tramos: readonly number[]): boolean {
  const modulo = tramos.reduce((suma, uno) => suma + uno, 0) / 7;
  return (
    modulo >= 1 &&
    tramos.every(
      (uno, i) => Math.abs(uno - (i === 2 ? 3 : 1) * modulo) < (i === 2 ? 1.5 : 0.75) * modulo,
    )
  );
}

/** Los tramos de un color y otro que cruzan ese punto en una dirección, y su centro. */
function cruzar(
  { alto, ancho }: Gris,
  son: Uint8Array,
  [x, y]: Punto,
  [dx, dy]: Punto,
): { centro: number; modulo: number } | null {
  const color = (i: number) => {
    const [px, py] = [Math.round(x + dx * i), Math.round(y + dy * i)];
    return px < 0 || py < 0 || px >= ancho || py >= alto ? -1 : son[py * ancho + px]!;
  };
  const lado = (paso: 1 | -1) => {
    const tramos = [0, 0, 0];
    let i = paso === 1 ? 0 : -1;
    for (const [cual, quiere] of [1, 0, 1].entries())
      for (; color(i) === quiere; i += paso) tramos[cual]!++;
    return tramos;
  };
  const [antes, luego] = [lado(-1), lado(1)];
  const tramos = [antes[2]!, antes[1]!, antes[0]! + luego[0]!, luego[1]!, luego[2]!];
  if (!esEsquina(tramos)) return null;
  const modulo = tramos.reduce((suma, uno) => suma + uno, 0) / 7;
  return { centro: (luego[0]! - antes[0]!) / 2, modulo };
}

function esquinasDe(gris: Gris, son: Uint8Array): Esquina[] {
  const { alto, ancho } = gris;
  const halladas: Esquina[] = [];
  for (let y = 0; y < alto; y += 2) {
    const tramos = [0, 0, 0, 0, 0];
    let color = 0;
    for (let x = 0; x <= ancho; x++) {
      const este = x < ancho ? son[y * ancho + x]! : 1 - color;
      if (este === color) {
        tramos[4]!++;
        continue;
      }
      if (color === 1 && esEsquina(tramos)) {
        const enX = x - tramos[4]! - tramos[3]! - tramos[2]! / 2;
        const deAlto = cruzar(gris, son, [enX, y], [0, 1]);
        const enY = y + (deAlto?.centro ?? 0);
        const deAncho = deAlto && cruzar(gris, son, [enX, enY], [1, 0]);
        if (deAlto && deAncho) {
          const modulo = (deAlto.modulo + deAncho.modulo) / 2;
          const nueva = { x: enX + deAncho.centro, y: enY, modulo, veces: 1 };
          const misma = halladas.find(
            una => Math.hypot(una.x - nueva.x, una.y - nueva.y) < 3 * modulo,
          );
          if (misma) misma.veces++;
          else halladas.push(nueva);
        }
      }
      tramos.shift();
      tramos.push(1);
      color = este;
    }
  }
  return halladas.sort((a, b) => b.veces - a.veces).slice(0, 8);
}

/** La de en medio, la de su derecha y la de abajo, si las tres hacen una escuadra. */
function enEscuadra(tres: readonly Esquina[]): [Esquina, Esquina, Esquina] | null {
  const lejos = (a: Esquina, b: Esquina) => Math.hypot(a.x - b.x, a.y - b.y);
  const [a, b, c] = tres as [Esquina, Esquina, Esquina];
  const ordenes = [
    [a, b, c],
    [b, a, c],
    [c, a, b],
  ] as const;
  const [enMedio, una, otra] = ordenes.toSorted(
    ([, p, q], [, r, s]) => lejos(r, s) - lejos(p, q),
  )[0]!;
  const [largo, alto, diagonal] = [lejos(enMedio, una), lejos(enMedio, otra), lejos(una, otra)];
  const modulos = tres.map(({ modulo }) => modulo);
  const parejas = Math.max(...modulos) < 1.6 * Math.min(...modulos);
  const recta = Math.abs(diagonal / Math.hypot(largo, alto) - 1) < 0.25;
  if (!parejas || !recta || Math.max(largo, alto) > 1.6 * Math.min(largo, alto)) return null;
  const giro =
    (una.x - enMedio.x) * (otra.y - enMedio.y) - (una.y - enMedio.y) * (otra.x - enMedio.x);
  return giro > 0 ? [enMedio, una, otra] : [enMedio, otra, una];
}

/** De un lugar de la cuadrícula a su punto en la imagen, por cuatro que se conocen. */
function perspectiva(de: readonly Punto[], a: readonly Punto[]): (x: number, y: number) => Punto {
  const filas = de.flatMap(([x, y], i) => {
    const [u, v] = a[i]!;
    return [
      [x, y, 1, 0, 0, 0, -u * x, -u * y, u],
      [0, 0, 0, x, y, 1, -v * x, -v * y, v],
    ];
  });
  for (let i = 0; i < 8; i++) {
    const mayor = filas
      .slice(i)
      .reduce(
        (mejor, fila, j) => (Math.abs(fila[i]!) > Math.abs(filas[mejor]![i]!) ? i + j : mejor),
        i,
      );
    [filas[i], filas[mayor]] = [filas[mayor]!, filas[i]!];
    const pivote = filas[i]!;
    for (const fila of filas) {
      if (fila === pivote) continue;
      const cuanto = fila[i]! / pivote[i]!;
      for (let j = i; j < 9; j++) fila[j]! -= cuanto * pivote[j]!;
    }
  }
  const [p, q, r, s, t, u, v, w] = filas.map((fila, i) => fila[8]! / fila[i]!) as number[];
  return (x, y) => {
    const lejos = v! * x + w! * y + 1;
    return [(p! * x + q! * y + r!) / lejos, (s! * x + t! * y + u!) / lejos];
  };
}

function leerCon(gris: Gris, son: Uint8Array, tres: [Esquina, Esquina, Esquina]): string | null {
  const { alto, ancho } = gris;
  const [enMedio, derecha, abajo] = tres;
  /** En cuadritos, medidos por donde va ese lado: girado, de izquierda a derecha se ven más grandes. */
  const largo = (una: Esquina) => {
    const lejos = Math.hypot(una.x - enMedio.x, una.y - enMedio.y);
    const hacia: Punto = [(una.x - enMedio.x) / lejos, (una.y - enMedio.y) / lejos];
    const modulos = [una, enMedio].map(
      ({ modulo, x, y }) => cruzar(gris, son, [x, y], hacia)?.modulo ?? modulo,
    );
    return lejos / ((modulos[0]! + modulos[1]!) / 2);
  };
  const cerca = Math.round(((largo(derecha) + largo(abajo)) / 2 + 7 - 17) / 4);
  for (const version of [0, -1, 1, -2, 2].map(mas => cerca + mas).filter(esVersion)) {
    const lado = ladoDe(version);
    const fin = lado - 3.5;
    const centro = centrosDe(version).at(-1);
    /** El cuarto punto: el cuadro chico de su esquina, o donde caería si no hay. */
    const conocido: Punto = centro ? [centro + 0.5, centro + 0.5] : [fin, fin];
    const parte = (conocido[0] - 3.5) / (fin - 3.5);
    const recto: Punto = [
      enMedio.x + parte * (derecha.x + abajo.x - 2 * enMedio.x),
      enMedio.y + parte * (derecha.y + abajo.y - 2 * enMedio.y),
    ];
    const con = ([dx, dy]: Punto): { oscura: Oscura; bien: number } => {
      const { modulo } = enMedio;
      const donde = perspectiva(
        [[3.5, 3.5], [fin, 3.5], [3.5, fin], conocido],
        [
          [enMedio.x, enMedio.y],
          [derecha.x, derecha.y],
          [abajo.x, abajo.y],
          [recto[0] + dx * modulo, recto[1] + dy * modulo],
        ],
      );
      const oscura: Oscura = (x, y) => {
        const [px, py] = donde(x + 0.5, y + 0.5).map(Math.floor) as [number, number];
        return px >= 0 && py >= 0 && px < ancho && py < alto && son[py * ancho + px] === 1;
      };
      let bien = 0;
      // Lo que se sabe cómo es: las dos líneas de puntos y el cuadro chico.
      for (let i = 8; i < lado - 8; i++)
        bien += Number(oscura(i, 6) === (i % 2 === 0)) + Number(oscura(6, i) === (i % 2 === 0));
      if (centro)
        for (let x = -2; x <= 2; x++)
          for (let y = -2; y <= 2; y++) {
            const quiere = Math.max(Math.abs(x), Math.abs(y)) !== 1;
            bien += 2 * Number(oscura(centro + x, centro + y) === quiere);
          }
      return { oscura, bien };
    };
    // Vista de lado, esa esquina no está donde caería de frente: primero a saltos, y cerca de las mejores con cuidado.
    const alrededor = ([x, y]: Punto, hasta: number, paso: number) => {
      const pasos = Array.from({ length: 2 * hasta + 1 }, (_, i) => (i - hasta) * paso);
      return pasos.flatMap(dx => pasos.map((dy): Punto => [x + dx, y + dy]));
    };
    const mejores = (lugares: readonly Punto[], cuantos: number) =>
      lugares
        .map(lugar => ({ lugar, ...con(lugar) }))
        .sort((una, otra) => otra.bien - una.bien)
        .slice(0, cuantos);
    const aSaltos = centro ? mejores(alrededor([0, 0], 8, 1), 5) : [];
    const cuidados = mejores(
      centro ? aSaltos.flatMap(({ lugar }) => alrededor(lugar, 2, 0.25)) : [[0, 0]],
      6,
    );
    for (const { oscura } of cuidados) {
      const texto = textoDe(oscura, version);
      if (texto !== null) return texto;
    }
  }
  return null;
}

/** El texto del código que se ve, o null. */
export function leerCodigo(gris: Gris): string | null {
  const son = oscuros(gris);
  const esquinas = esquinasDe(gris, son);
  for (let i = 0; i < esquinas.length; i++)
    for (let j = i + 1; j < esquinas.length; j++)
      for (let k = j + 1; k < esquinas.length; k++) {
        const tres = enEscuadra([esquinas[i]!, esquinas[j]!, esquinas[k]!]);
        const texto = tres && leerCon(gris, son, tres);
        if (texto) return texto;
      }
  return null;
}
