// Párrafos de una idea: dónde acaba una oración, dónde se corta un párrafo largo y qué
// enumeración con comas merece ser una lista.
import { veces } from './base.ts';

export * from './listas.ts';

/** Un párrafo más largo que esto (unos cinco renglones del chat) se corta. */
export const TOPE = 360;

/** Palabras cuyo punto no acaba la oración. */
export const ABREVIATURAS: ReadonlySet<string> = new Set(
  (
    'lic ing dr dra sr sra srta art arts núm num no fracc frac fr párr parr inc cía cia etc ej ' +
    'pág págs vol cap mtro mtra cp c.p s.a c.v s.c aprox tel av col depto dept p.ej a.m p.m vs ' +
    'ee.uu dic ene feb mar abr jun jul ago sep sept oct nov nm rmf cff nia nif'
  ).split(' '),
);

const FIN_DE_ORACION = /[.?!…]["”»)]*(?=\s+[¿¡"“«(]*[A-ZÁÉÍÓÚÑÜ\d$])/g;
const INICIALES = /^[a-záéíóúñü](?:\.[a-záéíóúñü])*$/;

function esAbreviatura(texto: string, punto: number): boolean {
  let inicio = punto;
  while (inicio > 0 && /\S/.test(texto[inicio - 1]!)) inicio--;
  const palabra = texto
    .slice(inicio, punto)
    .replace(/^[("“«]+/, '')
    .toLowerCase();
  return ABREVIATURAS.has(palabra) || INICIALES.test(palabra);
}

/** Las oraciones de un texto, en su orden. */
export function oraciones(texto = ''): string[] {
  const halladas: string[] = [];
  let desde = 0;
  for (const fin of texto.matchAll(FIN_DE_ORACION)) {
    if (fin[0][0] === '.' && esAbreviatura(texto, fin.index)) continue;
    const hasta = fin.index + fin[0].length;
    halladas.push(texto.slice(desde, hasta).trim());
    desde = hasta;
  }
  const ultima = texto.slice(desde).trim();
  return ultima ? [...halladas, ultima] : halladas;
}

/** Un trozo no puede dejar a medias unas negritas o un código. */
const dejaMarcaAbierta = (trozo: string) =>
  veces(trozo, '**') % 2 === 1 || veces(trozo, '`') % 2 === 1;

/** Corta un texto en trozos de oraciones enteras que no pasen del largo. */
export function partir(texto = '', largo = TOPE): string[] {
  const limpio = texto.trim();
  if (limpio.length <= largo) return limpio ? [limpio] : [];
  const trozos: string[] = [];
  let actual = '';
  for (const oracion of oraciones(limpio)) {
    const cabe = actual.length + 1 + oracion.length <= largo;
    if (actual && !cabe && !dejaMarcaAbierta(actual)) {
      trozos.push(actual);
      actual = oracion;
    } else actual = actual ? `${actual} ${oracion}` : oracion;
  }
  return [...trozos, actual];
}

/** Si un renglón sigue la oración del anterior. */
export const empiezaEnMinuscula = (renglon: string): boolean =>
  /^[\s*_`"“‘«(¿¡]*[a-záéíóúñü]/.test(renglon);

/** Los renglones, con los que siguen una oración unidos al anterior. */
export function renglonesEnteros(renglones: readonly string[]): string[] {
  const enteros: string[] = [];
  for (const renglon of renglones) {
    if (enteros.length > 0 && empiezaEnMinuscula(renglon)) {
      enteros.push(`${enteros.pop()} ${renglon.trim()}`);
    } else enteros.push(renglon);
  }
  return enteros;
}
