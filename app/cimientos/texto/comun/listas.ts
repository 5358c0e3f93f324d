// Una enumeración larga escrita con comas dentro de un párrafo, para plegarla bajo su título.
import { esFormaLegal, esPuntoFinal } from './abreviaturas.ts';
import { veces } from './base.ts';
import { MESES } from './fecha.ts';

/** Desde cuántas cosas una enumeración se pliega. */
export const MINIMO_LISTA = 6;

export interface GrupoDeCosas {
  titulo: string | null;
  cosas: string[];
}

export interface ListaLarga {
  /** El texto que va antes del título. */
  antes: string;
  titulo: string;
  grupos: GrupoDeCosas[];
  total: number;
  /** El texto que sigue al punto final de la lista. */
  despues: string;
}

/** Lo que va entero: código, negritas, cursivas y lo que está entre comillas. */
const ENTERO =
  /`[^`\n]*`|\*\*[^*\n]+\*\*|(?<![*\p{L}\d])\*[^*\s][^*\n]*\*(?![*\p{L}\d])|“[^”\n]*”|«[^»\n]*»|"[^"\n]*"|[()]/gu;

/** Dónde empieza y acaba cada cosa que no se parte. El paréntesis de «inciso a)» no cierra ninguno. */
function enteros(texto: string): [desde: number, hasta: number][] {
  const halladas: [number, number][] = [];
  const abiertos: number[] = [];
  for (const { 0: hallado, index } of texto.matchAll(ENTERO)) {
    if (hallado === '(') {
      abiertos.push(index);
      continue;
    }
    const desde = hallado === ')' ? abiertos.pop() : index;
    if (desde === undefined) continue;
    while (halladas.length > 0 && halladas.at(-1)![0] > desde) halladas.pop();
    halladas.push([desde, index + hallado.length - 1]);
  }
  return halladas;
}

/** Lo que halla la regla sin partir nada que vaya entero. */
function hallarFuera(texto: string, regla: RegExp): RegExpExecArray[] {
  const cosas = enteros(texto);
  let i = 0;
  return [...texto.matchAll(regla)].filter(({ index }) => {
    while (i < cosas.length && cosas[i]![1] < index) i++;
    return i === cosas.length || index < cosas[i]![0];
  });
}

function partirFuera(texto: string, separador: RegExp): string[] {
  let desde = 0;
  const trozos = hallarFuera(texto, separador).map(({ 0: signo, index }) => {
    const trozo = texto.slice(desde, index);
    desde = index + signo.length;
    return trozo;
  });
  return [...trozos, texto.slice(desde)];
}

/** La de «$1,234.50» no separa nada. */
const COMA = /(?<!\d),|,(?!\d)/g;

/** Lo que sigue a una coma y es de lo anterior: la forma legal de una empresa o su estado. */
const ES_DE_LA_EMPRESA =
  /^(?:(?:[A-ZÑ]\. ?){2,}(?!\s*[A-ZÁÉÍÓÚÑ][a-záéíóúñ])|S\.? de R|S\.?A\.? de C|(?:SAPI|SAB|SOFOM|SOFIPO)(?![a-z])|Institución de Banca)/;
const DE_UN_BANCO = /Institución de Banca/;
/** Una cita y sus partes: «artículo 27, fracción III, inciso a), de la LISR». */
const ES_CITA =
  /^(?:y )?(?:los? |las? |el )?(?:art[íi]culos?|arts?\.|NIAs?|NIF|reglas?|numeral|anexo)\s/i;
/** El «33» de «párrafos 32, 33 y 34», el «V» de «fracciones I, V y X». */
const SOLO_SU_NUMERO = String.raw`(?:\d[\d.]*(?:-?[A-Z])?|[IVXLC]+|[a-z]\))(?=$|[.;]| (?:y |del? |\())`;
const ES_DE_LA_CITA = new RegExp(
  '^(?:fracc|p[áa]rr|inciso|apartado|secci[óo]n|numeral|' +
    '(?:primer|segundo|tercer|cuarto|quinto|[úu]ltimo) p[áa]rr|del? |[A-Z]{3,}$|' +
    `(?:y )?${SOLO_SU_NUMERO})`,
);
const SIGUE_LA_CITA = new RegExp(`^${SOLO_SU_NUMERO}`);

function esDeLoAnterior(anterior: string, cosa: string): boolean {
  if (ES_DE_LA_EMPRESA.test(cosa)) return true;
  if (DE_UN_BANCO.test(anterior) && cosa.startsWith('Grupo Financiero')) return true;
  if (/(?:propiedades|inmuebles)$/i.test(anterior)) return / y equipo/.test(cosa);
  return ES_CITA.test(anterior) && ES_DE_LA_CITA.test(cosa);
}

/** La «y» que une dos cosas. La de «mobiliario y equipo» o «artículos 27 y 28» es de una sola. */
const CONJUNCION = new RegExp(
  [
    '((?:[Pp]lanta|[Mm]aquinaria|[Mm]obiliario|[Mm]uebles|[Cc]aja|[Ee]fectivo|[Ss]ueldos) y ' +
      '(?:[Ee]quipo|enseres|[Bb]ancos|equivalentes|salarios)',
    '[a-záéíóúñA]s \\(?(?:\\d[\\d.-]*|[IVXLC]+|[a-z]\\)) y (?=\\(?(?:\\d|[IVXLC]+\\b|[a-z]\\)))',
    ' y (?:Asociados|Compañía|Cía|Hijos|Hermanos|Hnos|Socios|Sucesores))',
    '\\s(?:y|e(?= [Hh]?[Ii]))\\s',
  ].join('|'),
  'g',
);

const laQueUne = (texto: string) =>
  hallarFuera(texto, CONJUNCION).findLast(({ 1: deUna }) => !deUna);

/**
 * «La balanza de octubre, noviembre y diciembre, los auxiliares…» trae otra enumeración adentro, «Alfa, Beta y Zeta, por
 * $500.00» ya había acabado, y en «Alfa y Pinturas y Barnices» una «y» es del nombre. No se sabe cuál cierra la lista, y
 * sus partes sueltas dirían otra cosa.
 */
const noSeSabeDondeAcaba = ({ cosas: todas }: GrupoDeCosas): boolean =>
  todas
    .slice(1)
    .some((sigue, i) => (i === todas.length - 2 || /^\p{Ll}/u.test(sigue)) && laQueUne(todas[i]!));

/** Las últimas dos cosas de una enumeración, que van unidas con «y». */
function ultimas(texto: string): string[] {
  const juntas = laQueUne(texto);
  if (!juntas) return [texto];
  const ultima = texto.slice(juntas.index + juntas[0].length);
  return ES_CITA.test(texto) && SIGUE_LA_CITA.test(ultima)
    ? [texto]
    : [texto.slice(0, juntas.index), ultima];
}

function cosasDe(lista: string): string[] {
  const juntas: string[] = [];
  for (const trozo of partirFuera(lista, COMA)) {
    const anterior = juntas.at(-1);
    if (anterior !== undefined && esDeLoAnterior(anterior.trim(), trozo.trim()))
      juntas[juntas.length - 1] = `${anterior},${trozo}`;
    else juntas.push(trozo);
  }
  const ultima = juntas.pop()!;
  return [...juntas, ...ultimas(ultima)].map(cosa => cosa.trim()).filter(Boolean);
}

const sinPuntoFinal = (texto: string): string =>
  esFormaLegal(texto, texto.length - 1) ? texto : texto.replace(/[.;]$/, '');

/** Los grupos de cosas de una lista: «500 Bancos: a, b; 1500 Clientes: c» trae dos. */
export function cosas(texto: string): GrupoDeCosas[] {
  const limpio = sinPuntoFinal(texto.trim());
  if (!limpio.includes(';')) return [{ titulo: null, cosas: cosasDe(limpio) }];
  const trozos = partirFuera(limpio, /;/g).map(trozo => trozo.trim());
  const grupos = trozos.map(grupo => {
    const [, titulo, resto] = /^([^:]{1,60}):\s+(.*)$/s.exec(grupo) ?? [];
    return { titulo: titulo ?? null, cosas: cosasDe(resto ?? grupo) };
  });
  // Sin títulos, cada punto y coma separa una cosa, que puede traer sus propias comas.
  return grupos.some(({ titulo }) => titulo)
    ? grupos
    : [{ titulo: null, cosas: trozos.filter(Boolean) }];
}

const TITULO_MAS_LARGO = 80;
const COSA_MAS_LARGA = 90;
const PALABRAS_POR_COSA = 12;
const PALABRAS_EN_PROMEDIO = 7;
/** También tras unas comillas o unas negritas: «y **el acta.** Urge». */
const OTRA_ORACION = /(?:[!?…]|[.!?…]["”»)*]+)\s+[A-ZÁÉÍÓÚÑÜ]/;
const SIGUE_LA_ORACION =
  /^(?:que|[yeou]|ni|pero|aunque|porque|donde|cuando|como|(?:lo|la|el|los|las|sin|para) que)\s/i;

/** «12 más», «etc.», «PD-0001 a PD-0040», «enero a marzo»: una que vale por varias, y la cuenta del título diría menos. */
const SON_VARIAS = new RegExp(
  [
    '^(?:etc|…|entre otr[ao]s|(?:l[ao]s )?(?:demás|otr[ao]s)(?: \\d+)?|l[ao]s demás .*|.*(?<!\\bde |\\w)más)$',
    '\\d al? (?:la )?\\S*\\d',
    `^(?:de )?(?:${MESES.join('|')}) a `,
  ].join('|'),
  'i',
);

const VERBO =
  /(?:^|\s)(?:es|son|fue|fueron|está|están|hay|tienen?|deben?|pueden?|falta(?! de)|faltan|quedan?|quedó|quedaron|siguen?|cuadran?|llegó|llegaron|traen?|van?|vienen?|incluyen?|suman?|corresponden?|aparecen?)(?=\s|$)/;
/** «La factura A-1, la A-2… y la A-6 están canceladas» es una oración: suelta, cada cosa diría menos. */
function compartenVerbo(cosas: readonly string[]): boolean {
  const conVerbo = cosas.filter(cosa => VERBO.test(cosa.split(/\s(?:que|donde|cuando)\s/)[0]!));
  return conVerbo.length > 0 && conVerbo.length < cosas.length;
}

const traeTitulo = (cosa: string) => hallarFuera(cosa, /:\s/g).length > 0;
const CIFRA = String.raw`\$?\d[\d.,]*(?: ?%| de \d+| millones)?`;
/** «3» o «3 papeles». */
const SOLO_CIFRA = [new RegExp(`^${CIFRA}$`), new RegExp(String.raw`^${CIFRA} \p{L}+$`, 'u')];
const DE_QUE_Y_CIFRA = new RegExp(String.raw`\p{L}\s+${CIFRA}(?: \p{L}+)?$`, 'u');
/** «Por aprobar: 3, en revisión: 2…» o «Activo: $9, pasivo $4…»: cada una dice de qué es, y el primero cerraría la lista con otra cifra. */
function elTituloEsDeUna({ cosas: [primera = '', ...demas] }: GrupoDeCosas): boolean {
  if (demas.some(traeTitulo)) return !traeTitulo(primera);
  const como = SOLO_CIFRA.find(una => una.test(primera));
  if (!como || demas.some(cosa => como.test(cosa))) return false;
  return demas.some(cosa => DE_QUE_Y_CIFRA.test(cosa));
}

const palabras = (cosa: string) => cosa.split(/\s+/).length;
/** «Ojo: se duplicó en la balanza la factura A-1, A-2… y A-6»: una dice algo de todas, y las demás sólo su número. */
function unaHablaPorTodas(cosas: readonly string[]): boolean {
  const [larga = 0, otra = 0] = cosas.map(palabras).sort((a, b) => b - a);
  return larga > 2 * otra + 3;
}

/** El número con que empieza el renglón: «1. Pedirle al cliente», también en negritas. */
const SU_NUMERO = /^[\s*]*\d{1,3}$/;

/** Si ese signo separa el título de lo anterior: no el punto de «$1.5» ni los dos de «10:30». */
function cierra(texto: string, i: number): boolean {
  const signo = texto[i]!;
  if (signo === '.') return esPuntoFinal(texto, i) && !SU_NUMERO.test(texto.slice(0, i));
  return signo === ':' ? /\s/.test(texto[i + 1] ?? ' ') : ';!?\n'.includes(signo);
}

/** Dónde acaba la lista: en su punto, en el renglón o con el texto. */
function finDeLista(resto: string): number {
  for (const { index } of resto.matchAll(/\.(?=\s|$)|\n/g))
    if (resto[index] === '\n' || esPuntoFinal(resto, index)) return index;
  return resto.length;
}

/** Dónde empieza el título que acaba en los dos puntos, o -1: nunca a media palabra. */
function inicioDelTitulo(texto: string, dosPuntos: number): number {
  let desde = dosPuntos;
  while (desde > 0 && dosPuntos - desde < TITULO_MAS_LARGO) {
    if (cierra(texto, desde - 1)) break;
    desde--;
  }
  const conPrevio = (texto[desde - 1] ?? ' ') + texto.slice(desde, dosPuntos);
  const blanco = conPrevio.search(/\s\S./);
  return blanco < 0 ? -1 : desde + blanco;
}

/** El primer título con su lista: hasta el punto que la cierra o el final del texto. */
function buscarLista(texto: string) {
  const enteras = enteros(texto);
  /** En «**Clientes. Faltan**:» las negritas quedarían a medias. */
  const partiria = (i: number) => enteras.some(([desde, hasta]) => desde < i && i <= hasta);
  let sinPunto = 0;
  for (const marca of hallarFuera(texto, /:\s+/g)) {
    const inicio = marca.index < sinPunto ? -1 : inicioDelTitulo(texto, marca.index);
    if (inicio < 0) continue;
    const desde = marca.index + marca[0].length;
    const resto = texto.slice(desde);
    const fin = finDeLista(resto);
    if (resto[fin] === '\n') {
      // En lo que queda de este renglón tampoco hay un punto que cierre una lista.
      sinPunto = desde + fin;
      continue;
    }
    if (partiria(inicio) || partiria(desde + fin)) continue;
    return {
      antes: texto.slice(0, inicio).trim(),
      titulo: texto.slice(inicio, marca.index).trim(),
      lista: resto.slice(0, esFormaLegal(resto, fin) ? fin + 1 : fin),
      despues: resto.slice(fin + 1).trim(),
    };
  }
  return null;
}

/** Casi ninguna oración trae tantas comas: las demás no se estudian. */
const alcanzan = (texto: string, minimo: number) =>
  [',', ';', ' y ', ' e '].reduce((van, signo) => van + veces(texto, signo), 0) >= minimo - 1;

/** Lo que se sabe de un vistazo: si no, `listaLarga` no halla ninguna. */
export const pareceLista = (texto: string): boolean => alcanzan(texto, MINIMO_LISTA);

/** La lista larga que trae un texto, o null. */
export function listaLarga(texto = '', minimo = MINIMO_LISTA): ListaLarga | null {
  const hallada = alcanzan(texto, minimo) ? buscarLista(texto) : null;
  if (!hallada || !alcanzan(hallada.lista, minimo) || OTRA_ORACION.test(hallada.lista)) return null;
  const grupos = cosas(hallada.lista);
  const todas = grupos.flatMap(grupo => grupo.cosas);
  const total = todas.length;
  if (total < minimo || grupos.some(noSeSabeDondeAcaba)) return null;
  // En «Listos: a, b; por revisar: c, d» ese título es sólo del primer grupo: cerrada diría que todos están listos.
  if (grupos.length > 1 && !grupos[0]!.titulo) return null;
  if (grupos.some(elTituloEsDeUna)) return null;
  if (!hallada.lista.includes(';') && (compartenVerbo(todas) || unaHablaPorTodas(todas)))
    return null;
  const larga = (cosa: string) =>
    cosa.length > COSA_MAS_LARGA || palabras(cosa) > PALABRAS_POR_COSA;
  if (todas.some(cosa => larga(cosa) || SIGUE_LA_ORACION.test(cosa) || SON_VARIAS.test(cosa)))
    return null;
  if (palabras(todas.join(' ')) > total * PALABRAS_EN_PROMEDIO) return null;
  const { antes, titulo, despues } = hallada;
  return { antes, titulo, grupos, total, despues };
}

/** El título de la lista plegada: «Esperan a la visita final · 48». */
export const tituloDe = ({ titulo, total }: Pick<ListaLarga, 'titulo' | 'total'>): string =>
  `${titulo} · ${total}`;

/** Si un texto trae una lista larga escrita con comas. */
export const conComas = (texto: string): boolean => listaLarga(texto) !== null;
