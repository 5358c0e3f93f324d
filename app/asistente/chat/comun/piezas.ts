// Las marcas dentro de un renglón de Markdown. Lo que no se reconoce se queda como se escribió.
import { LETRA } from '../../../cimientos/texto/comun/base.ts';

export type InlinePiece =
  | { tipo: 'texto' | 'codigo'; texto: string }
  | { tipo: 'salto' }
  | { tipo: 'negrita' | 'tachado' | 'cursiva'; piezas: InlinePiece[] }
  | { tipo: 'liga'; texto: string; destino: string };

export interface OpcionesDePiezas {
  /** También lee las ligas; en el chat se quedan como se escribieron. */
  ligas?: boolean;
}

const MARCA = /[`*~<[\\]/g;
/** Otras no: «\_» y «\~» son de una ruta. */
const ESCAPADO = /\\([*$])/y;
/** Los que tapan una cuenta: «****4521». */
const TAPADO = /(?<!\*)\*{4,}(?=\d)/y;
const CODIGO = /`([^`\n]+)`/y;
/** Adentro caben asteriscos sueltos, como los de unas cursivas, también pegadas a su orilla: «***así***». */
const NEGRITA = new RegExp(
  String.raw`\*\*(?!\*\*)([^*\n]*(?:(?:${TAPADO.source}|\*(?!\*(?!\*)))[^*\n]*)*)\*\*`,
  'y',
);
const TACHADO = /~~([^~\n]+)~~/y;
/** Adentro caben negritas completas. */
const CURSIVA = new RegExp(
  String.raw`(?<![*${LETRA}_])\*(?![*\s])((?:[^*\n]|\*\*[^*\n]+\*\*)*[^*\s\\])\*(?![*${LETRA}_])`,
  'y',
);
const SALTO = /<br\s*\/?>/iy;
/** A dónde va una liga: sus paréntesis van por pares, como los de «Bancos%20(AGENTE).xlsx». */
const DESTINO = /[^\s()]*(?:\([^\s()]*\)[^\s()]*)*/y;

/** Dónde está la siguiente marca. Recuerda la última hallada: preguntar seguido no vuelve a leer. */
function siguiente(texto: string, marca: RegExp): (desde: number) => number {
  let hallada = -1;
  return desde => {
    if (hallada < desde) {
      marca.lastIndex = desde;
      hallada = marca.exec(texto)?.index ?? Number.POSITIVE_INFINITY;
    }
    return hallada;
  };
}

/** Las piezas de un renglón, en una pasada aunque traiga miles de marcas sin cerrar. */
export function piezas(renglon: string, { ligas = false }: OpcionesDePiezas = {}): InlinePiece[] {
  const halladas: InlinePiece[] = [];
  const finDeComentario = siguiente(renglon, /-->/g);
  const finDeTexto = siguiente(renglon, /[\]\n]/g);
  const finEntreAngulos = siguiente(renglon, />/g);
  let suelto = { inicio: -1, acaba: -1 };
  let fin = 0;

  const leer = (regla: RegExp, desde: number): RegExpExecArray | null => {
    regla.lastIndex = desde;
    const hallada = regla.exec(renglon);
    if (hallada) fin = regla.lastIndex;
    return hallada;
  };

  /** Muchos corchetes sin cerrar llevan al mismo: se lee una vez. */
  const finSuelto = (inicio: number): number => {
    if (suelto.inicio !== inicio) {
      DESTINO.lastIndex = inicio;
      DESTINO.test(renglon);
      suelto = { inicio, acaba: DESTINO.lastIndex };
    }
    return suelto.acaba;
  };

  const liga = (desde: number): InlinePiece | null => {
    const cierre = finDeTexto(desde);
    if (!renglon.startsWith('](', cierre)) return null;
    const entreAngulos = renglon[cierre + 2] === '<';
    const inicio = cierre + (entreAngulos ? 3 : 2);
    const acaba = entreAngulos ? finEntreAngulos(inicio) : finSuelto(inicio);
    const texto = renglon.slice(desde + 1, cierre);
    const destino = renglon.slice(inicio, acaba);
    if (!texto || !destino || !renglon.startsWith(entreAngulos ? '>)' : ')', acaba)) return null;
    fin = acaba + (entreAngulos ? 2 : 1);
    return { tipo: 'liga', texto, destino };
  };

  /** La pieza que empieza aquí; null si no hay, nada si es un comentario. */
  const piezaEn = (desde: number): InlinePiece | null | undefined => {
    const adentro = (texto: string) => piezas(texto, { ligas });
    let hallada: RegExpExecArray | null;
    switch (renglon[desde]) {
      case '\\':
        hallada = leer(ESCAPADO, desde);
        return hallada && { tipo: 'texto', texto: hallada[1]! };
      case '`':
        hallada = leer(CODIGO, desde);
        return hallada && { tipo: 'codigo', texto: hallada[1]! };
      case '~':
        hallada = leer(TACHADO, desde);
        return hallada && { tipo: 'tachado', piezas: adentro(hallada[1]!) };
      case '*':
        hallada = leer(TAPADO, desde);
        if (hallada) return { tipo: 'texto', texto: hallada[0] };
        hallada = leer(NEGRITA, desde);
        if (hallada) return { tipo: 'negrita', piezas: adentro(hallada[1]!) };
        hallada = leer(CURSIVA, desde);
        return hallada && { tipo: 'cursiva', piezas: adentro(hallada[1]!) };
      case '[':
        return ligas ? liga(desde) : null;
      default: {
        const comentario = renglon.startsWith('<!--', desde) ? finDeComentario(desde + 2) : null;
        if (comentario === null) return leer(SALTO, desde) && { tipo: 'salto' };
        if (comentario === Number.POSITIVE_INFINITY) return null;
        fin = comentario + 3;
      }
    }
  };

  let escrito = 0;
  const texto = (hasta: number) => {
    if (hasta > escrito) halladas.push({ tipo: 'texto', texto: renglon.slice(escrito, hasta) });
  };
  MARCA.lastIndex = 0;
  for (let marca = MARCA.exec(renglon); marca; marca = MARCA.exec(renglon)) {
    const desde = marca.index;
    const pieza = piezaEn(desde);
    if (pieza !== null) {
      texto(desde);
      if (pieza) halladas.push(pieza);
      escrito = fin;
    }
    // Leer lo de adentro mueve la marca: se sigue donde se quedó este renglón.
    MARCA.lastIndex = pieza === null ? desde + 1 : fin;
  }
  texto(renglon.length);
  return halladas;
}
