// Los puntos que no acaban una oración: los de abreviaturas, iniciales y formas legales.

/** Palabras cuyo punto no acaba la oración. */
export const ABREVIATURAS: ReadonlySet<string> = new Set(
  (
    'lic ing dr dra sr sra srta art arts núm num no fracc frac fr párr parr inc cía cia etc ej ' +
    'pág págs vol cap mtro mtra cp c.p s.a c.v s.c aprox tel av col depto dept p.ej a.m p.m vs ' +
    'ee.uu dic ene feb mar abr jun jul ago sep sept oct nov nm rmf cff nia nif ' +
    'cta ctas pól pol fact facts fol ref exp suc cd edo gral admón hnos ma gpe fco'
  ).split(' '),
);
const INICIALES = /^[a-záéíóúñü](?:\.[a-záéíóúñü])*$/;

/** La palabra pegada al punto. */
function palabraDe(texto: string, punto: number): string {
  let inicio = punto;
  while (inicio > 0 && /\S/.test(texto[inicio - 1]!)) inicio--;
  return texto.slice(inicio, punto).replace(/^[[("“«*`]+/, '');
}

export function esAbreviatura(texto: string, punto: number): boolean {
  const palabra = palabraDe(texto, punto).toLowerCase();
  return ABREVIATURAS.has(palabra) || INICIALES.test(palabra);
}

/** Con su punto puede acabar también la oración: «Golfo, S.A. de C.V. Falta la balanza». */
const FORMA_LEGAL =
  /(?:^|[\s,(])(?:S\. ?(?:A|C)|S\. ?A\. ?(?:S|B)|S\. ?A\. ?P\. ?I|A\. ?[CR]|C\. ?V|R\. ?L|I\. ?A\. ?P|E\. ?N\. ?R)\.$/;
export const esFormaLegal = (texto: string, punto: number): boolean =>
  FORMA_LEGAL.test(texto.slice(Math.max(0, punto - 12), punto + 1));

/** Lo que nunca sigue en un nombre, como sí «Golfo, S.A. de C.V. Norte». */
const EMPIEZA_OTRA =
  /^[*`]*\s+[*`]*(?:El|Las?|Los?|Una?|Les?|Se|Te|Me|No|Ya|Sus?|S[ií]|En|Con|Por|Para|Desde|Al?|Hay|Es|Son|Está|Están|Tiene|Faltan?|Quedan?|Est[aeo]s?|Es[aeo]s?|Cada|Tod[ao]s?|También|Además|Mientras|Cuando|Como|Pero|Aunque|Todavía|S[óo]lo|Ahora|Después|Así)(?!\p{L})/u;

/** Si el punto de una forma legal acaba también su oración: «…con Vega, S.C. El cliente lo manda». */
export const acabaEnFormaLegal = (texto: string, punto: number): boolean =>
  esFormaLegal(texto, punto) && EMPIEZA_OTRA.test(texto.slice(punto + 1, punto + 20));

const PUEDE_ACABAR = /^(?:etc|[ap]\.m|ee\.uu|[a-zñ])$/;

/** Si ahí acaba una oración, también cuando su último punto es el de una abreviatura. */
export function esPuntoFinal(texto: string, punto: number): boolean {
  const sigue = /^\s+[¿¡"“«(]*(\S)/.exec(texto.slice(punto + 1, punto + 12));
  if (!sigue) return /^\s*$/.test(texto.slice(punto + 1, punto + 12));
  if (/[a-záéíóúñü]/.test(sigue[1]!)) return false;
  return (
    !esAbreviatura(texto, punto) ||
    esFormaLegal(texto, punto) ||
    PUEDE_ACABAR.test(palabraDe(texto, punto))
  );
}
