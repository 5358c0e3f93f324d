// Una enumeración larga escrita con comas dentro de un párrafo, para plegarla bajo su título.
import { veces } from './base.ts';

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

/** Parte un texto en los separadores que no quedan dentro de un paréntesis. */
function partirFuera(texto: string, separador: RegExp): string[] {
  if (!texto.includes(')')) return texto.split(separador);
  const parentesis = /[()]/g;
  let siguiente = -1;
  let desde = 0;
  const trozos: string[] = [];
  for (const hallado of texto.matchAll(separador)) {
    if (siguiente < hallado.index) {
      parentesis.lastIndex = hallado.index;
      siguiente = parentesis.exec(texto)?.index ?? texto.length;
    }
    if (texto[siguiente] === ')') continue;
    trozos.push(texto.slice(desde, hallado.index));
    desde = hallado.index + hallado[0].length;
  }
  return [...trozos, texto.slice(desde)];
}

function cosasDe(lista: string): string[] {
  const trozos = partirFuera(lista, /,/g);
  const ultimas = partirFuera(trozos.pop()!, /\sy\s/g);
  return [...trozos, ...ultimas].map(cosa => cosa.trim()).filter(Boolean);
}

/** Los grupos de cosas de una lista: «500 Bancos: a, b; 1500 Clientes: c» trae dos. */
export function cosas(texto: string): GrupoDeCosas[] {
  const limpio = texto.trim().replace(/[.;]$/, '');
  if (!limpio.includes(';')) return [{ titulo: null, cosas: cosasDe(limpio) }];
  return partirFuera(limpio, /;/g).map(grupo => {
    const [, titulo, resto] = /^([^:]{1,60}):\s+(.*)$/s.exec(grupo.trim()) ?? [];
    return { titulo: titulo ?? null, cosas: cosasDe(resto ?? grupo) };
  });
}

const TITULO_MAS_LARGO = 80;
const COSA_MAS_LARGA = 90;
const PALABRAS_POR_COSA = 12;
const PALABRAS_EN_PROMEDIO = 7;
const OTRA_ORACION = /[.!?]\s+[A-ZÁÉÍÓÚÑÜ]/;
const SIGUE_LA_ORACION =
  /^(?:que|[yeou]|pero|aunque|porque|donde|cuando|como|(?:lo|la|el|los|las|sin|para) que)\s/i;

/** Dónde empieza el título que acaba en los dos puntos, o -1: nunca a media palabra. */
function inicioDelTitulo(texto: string, dosPuntos: number): number {
  let desde = dosPuntos;
  while (desde > 0 && dosPuntos - desde < TITULO_MAS_LARGO) {
    if ('.:;!?\n'.includes(texto[desde - 1]!)) break;
    desde--;
  }
  const conPrevio = (texto[desde - 1] ?? ' ') + texto.slice(desde, dosPuntos);
  const blanco = conPrevio.search(/\s\S./);
  return blanco < 0 ? -1 : desde + blanco;
}

/** El primer título con su lista: hasta el punto que la cierra o el final del texto. */
function buscarLista(texto: string) {
  let sinPunto = 0;
  for (const marca of texto.matchAll(/:\s+/g)) {
    const inicio = marca.index < sinPunto ? -1 : inicioDelTitulo(texto, marca.index);
    if (inicio < 0) continue;
    const desde = marca.index + marca[0].length;
    const resto = texto.slice(desde);
    const fin = /\.(?=\s|$)|\n|$/.exec(resto)!;
    if (fin[0] === '\n') {
      // En lo que queda de este renglón tampoco hay un punto que cierre una lista.
      sinPunto = desde + fin.index;
      continue;
    }
    return {
      antes: texto.slice(0, inicio).trim(),
      titulo: texto.slice(inicio, marca.index).trim(),
      lista: resto.slice(0, fin.index),
      despues: resto.slice(fin.index + 1).trim(),
    };
  }
  return null;
}

const palabras = (cosa: string) => cosa.split(/\s+/).length;

/** Casi ninguna oración trae tantas comas: las demás no se estudian. */
const alcanzan = (texto: string, minimo: number) =>
  veces(texto, ',') + veces(texto, ';') + veces(texto, ' y ') >= minimo - 1;

/** La lista larga que trae un texto, o null. */
export function listaLarga(texto = '', minimo = MINIMO_LISTA): ListaLarga | null {
  const hallada = alcanzan(texto, minimo) ? buscarLista(texto) : null;
  if (!hallada || !alcanzan(hallada.lista, minimo) || OTRA_ORACION.test(hallada.lista)) return null;
  const grupos = cosas(hallada.lista);
  const todas = grupos.flatMap(grupo => grupo.cosas);
  const total = todas.length;
  if (total < minimo) return null;
  const larga = (cosa: string) =>
    cosa.length > COSA_MAS_LARGA || palabras(cosa) > PALABRAS_POR_COSA;
  if (todas.some(cosa => larga(cosa) || SIGUE_LA_ORACION.test(cosa))) return null;
  if (palabras(todas.join(' ')) > total * PALABRAS_EN_PROMEDIO) return null;
  const { antes, titulo, despues } = hallada;
  return { antes, titulo, grupos, total, despues };
}

/** El título de la lista plegada: «Esperan a la visita final · 48». */
export const tituloDe = ({ titulo, total }: Pick<ListaLarga, 'titulo' | 'total'>): string =>
  `${titulo} · ${total}`;

/** Si un texto trae una lista larga escrita con comas. */
export const conComas = (texto: string): boolean => listaLarga(texto) !== null;
