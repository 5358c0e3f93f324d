// La corrección de un código QR: con ella se lee aunque un reflejo tape una parte. Son las cuentas del campo de 256
// elementos con que lo dibuja la compu (`plugin/distancia/celular/qr.py`).

const POTENCIA = new Uint8Array(510);
const EXPONENTE = new Uint8Array(256);
for (let i = 0, valor = 1; i < 255; i++) {
  POTENCIA[i] = POTENCIA[i + 255] = valor;
  EXPONENTE[valor] = i;
  valor = (valor << 1) ^ (valor & 0x80 ? 0x11d : 0);
}

const por = (a: number, b: number): number =>
  a && b ? POTENCIA[EXPONENTE[a]! + EXPONENTE[b]!]! : 0;
const entre = (a: number, b: number): number =>
  a ? POTENCIA[EXPONENTE[a]! + 255 - EXPONENTE[b]!]! : 0;

/** El valor del polinomio en ese punto; el primer coeficiente es el que va solo. */
const valorEn = (polinomio: readonly number[], punto: number): number =>
  polinomio.reduceRight((suma, coeficiente) => por(suma, punto) ^ coeficiente, 0);

/** El polinomio más corto que explica los síndromes: sus raíces dicen dónde están los errores. */
function localizador(sindromes: readonly number[]): number[] {
  let [actual, anterior] = [[1], [1]];
  let [grado, desde, discrepanciaAnterior] = [0, 1, 1];
  for (let n = 0; n < sindromes.length; n++) {
    let discrepancia = sindromes[n]!;
    for (let i = 1; i <= grado; i++) discrepancia ^= por(actual[i] ?? 0, sindromes[n - i]!);
    if (discrepancia === 0) {
      desde++;
      continue;
    }
    const antes = [...actual];
    const cuanto = entre(discrepancia, discrepanciaAnterior);
    anterior.forEach((coeficiente, i) => {
      actual[i + desde] = (actual[i + desde] ?? 0) ^ por(cuanto, coeficiente);
    });
    for (let i = 0; i < actual.length; i++) actual[i] ??= 0;
    if (2 * grado <= n) {
      grado = n + 1 - grado;
      [anterior, discrepanciaAnterior, desde] = [antes, discrepancia, 1];
    } else desde++;
  }
  return actual.slice(0, grado + 1);
}

/** Los corrige ahí mismo; falso si son más de los que se pueden corregir. */
export function corregir(bloque: Uint8Array, deCorreccion: number): boolean {
  // El primer byte es el de mayor grado.
  const alReves = [...bloque].reverse();
  const sindromes = Array.from({ length: deCorreccion }, (_, i) => valorEn(alReves, POTENCIA[i]!));
  if (sindromes.every(uno => uno === 0)) return true;
  const errores = localizador(sindromes);
  const cuantos = errores.length - 1;
  if (cuantos * 2 > deCorreccion) return false;
  const lugares = Array.from(bloque, (_, i) => i).filter(
    i => valorEn(errores, POTENCIA[(255 - (i % 255)) % 255]!) === 0,
  );
  if (lugares.length !== cuantos) return false;
  const evaluador = Array.from({ length: deCorreccion }, (_, n) =>
    errores.reduce((suma, uno, i) => (i <= n ? suma ^ por(uno, sindromes[n - i]!) : suma), 0),
  );
  for (const i of lugares) {
    const inverso = POTENCIA[(255 - (i % 255)) % 255]!;
    const derivada = errores.reduce(
      (suma, uno, j) =>
        j % 2 === 1 ? suma ^ por(uno, POTENCIA[(EXPONENTE[inverso]! * (j - 1)) % 255]!) : suma,
      0,
    );
    if (derivada === 0) return false;
    const cuanto = por(POTENCIA[i % 255]!, entre(valorEn(evaluador, inverso), derivada));
    bloque[bloque.length - 1 - i]! ^= cuanto;
  }
  return true;
}
