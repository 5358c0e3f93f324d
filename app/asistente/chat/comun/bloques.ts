// El Markdown del asistente, en bloques: lo que se pinta, lo que se copia y lo que se exporta salen de
// la misma lectura, en una sola pasada por sus renglones.
import { citasEnLetra, ver } from '../../../cimientos/texto/comun/comillas.ts';
import { sinCorridas } from '../../../cimientos/texto/comun/corridas.ts';

export type TipoDeLista = 'ul' | 'ol';

export interface RenglonDeLista {
  /** El que se escribió, o el que sigue al anterior. */
  numero: number;
  texto: string;
}

export interface ListaAdentro {
  tipo: TipoDeLista;
  renglones: RenglonDeLista[];
}

export interface CosaDeLista extends RenglonDeLista {
  adentro: ListaAdentro[];
}

export interface FilaDeTabla {
  cabeza: boolean;
  celdas: string[];
}

export interface BloqueLista {
  tipo: TipoDeLista;
  renglones: CosaDeLista[];
}

/** Los textos de cada bloque conservan sus marcas de renglón. */
export type MarkdownBlock =
  | { tipo: 'renglon'; texto: string }
  | { tipo: 'vacio' }
  | { tipo: 'titulo'; nivel: number; texto: string }
  | { tipo: 'tabla'; filas: FilaDeTabla[] }
  | BloqueLista
  | { tipo: 'regla' }
  | { tipo: 'cita'; renglones: string[] }
  | { tipo: 'codigo'; renglones: string[] };

const CERCA = /^(?:`{3,}|~{3,})/;
const REGLA = /^([-*_])(?:[ \t]*\1){2,}$/;
const TITULO = /^(#{1,6})\s+(.+)$/s;
/** Un número más largo es un año: «… de diciembre de ⏎ 2025. La empresa…» sigue siendo la misma frase. */
const COSA = /^(\s*)(?:[-*•]|(\d{1,3})[.)])\s+(.*)$/s;
/** Un guion solo es una celda sin dato; con dos puntos, dice de qué lado va la columna. */
const SEPARADOR = /^\|?(?:\s*(?=:|-[-:]):?-+:?\s*\|)+(?:\s*(?=:|-[-:]):?-+:?\s*)?$/;

const celdasDe = (fila: string): string[] =>
  fila
    .replace(/^\|/, '')
    .replace(/(?<!\\)\|$/, '')
    .split(/(?<!\\)\|/)
    .map(celda => celda.trim().replaceAll('\\|', '|'));

function tablaDe(filas: string[]): MarkdownBlock {
  const conCabeza = SEPARADOR.test(filas[1] ?? '');
  return {
    tipo: 'tabla',
    filas: filas.flatMap((fila, i) =>
      SEPARADOR.test(fila) ? [] : [{ cabeza: conCabeza && i === 0, celdas: celdasDe(fila) }],
    ),
  };
}

/** Los requisitos 3, 7 y 12 se leen con su número; una lista escrita 1, 1, 1 se cuenta. */
const numeroTras = (anterior: RenglonDeLista | undefined, escrito: number): number =>
  anterior && escrito <= anterior.numero ? anterior.numero + 1 : escrito;

/** Lo que entra un renglón: un tabulador, como cuatro blancos. */
const sangriaDe = ([, blancos = '']: RegExpExecArray): number =>
  blancos.replaceAll('\t', '    ').length;

/** Agrega una cosa a la lista abierta, o empieza otra; contesta la que queda abierta. */
function agregarCosa(
  [, , escrito, texto]: RegExpExecArray,
  vaAdentro: boolean,
  abierta: BloqueLista | null,
  bloques: MarkdownBlock[],
): BloqueLista {
  const tipo = escrito ? 'ol' : 'ul';
  const nueva = (antes: readonly RenglonDeLista[]) => ({
    numero: numeroTras(antes.at(-1), Number(escrito ?? 1)),
    // Una lista de lo que ya está y lo que falta, como sale en Word.
    texto: texto!.trimEnd().replace(/^\[([ xX])\] /, (_, hay) => (hay === ' ' ? '☐ ' : '☑ ')),
  });
  const ultima = abierta?.renglones.at(-1);
  if (vaAdentro && ultima) {
    const adentro = ultima.adentro.find(otra => otra.tipo === tipo);
    if (adentro) adentro.renglones.push(nueva(adentro.renglones));
    else ultima.adentro.push({ tipo, renglones: [nueva([])] });
    return abierta!;
  }
  let lista = abierta;
  if (lista?.tipo !== tipo) {
    lista = { tipo, renglones: [] };
    bloques.push(lista);
  }
  lista.renglones.push({ ...nueva(lista.renglones), adentro: [] });
  return lista;
}

/** Lo que dice un renglón, o los que forman un bloque: una cosa de lista, o algo que la cierra. */
type Leido = { desde: number } & (
  | { cosa: RegExpExecArray; bloque?: never }
  | { bloque: MarkdownBlock; cosa?: never }
);

function* leer(renglones: readonly string[]): Generator<Leido, void> {
  let i = 0;
  // Un comentario sin cerrar es texto: no esconde lo que le sigue.
  const ultimoCierre = renglones.findLastIndex(renglon => renglon.includes('-->'));

  /** Los renglones que siguen, sin sus orillas, mientras cumplan. */
  const mientras = (cumple: (limpio: string) => boolean): string[] => {
    const tomados: string[] = [];
    for (; i < renglones.length; i++) {
      const limpio = renglones[i]!.trim();
      if (!cumple(limpio)) break;
      tomados.push(limpio);
    }
    return tomados;
  };

  /** El bloque que empieza en este renglón, si no es de texto ni de lista. */
  const leerBloque = (limpio: string): MarkdownBlock | null => {
    const cerca = CERCA.exec(limpio)?.[0];
    if (cerca) {
      const desde = ++i;
      mientras(otro => !otro.startsWith(cerca));
      return { tipo: 'codigo', renglones: renglones.slice(desde, i++) };
    }
    if (limpio.startsWith('|')) return tablaDe(mientras(otro => otro.startsWith('|')));
    if (limpio.startsWith('>')) {
      const citados = mientras(otro => otro.startsWith('>'));
      return { tipo: 'cita', renglones: citados.map(otro => otro.replace(/^>\s?/, '')) };
    }
    if (limpio === '') {
      mientras(otro => otro === '');
      return { tipo: 'vacio' };
    }
    if (REGLA.test(limpio)) {
      i++;
      return { tipo: 'regla' };
    }
    const [, signos, titulo] = TITULO.exec(limpio) ?? [];
    if (!signos || !titulo) return null;
    i++;
    return { tipo: 'titulo', nivel: signos.length, texto: titulo };
  };

  while (i < renglones.length) {
    const desde = i;
    const escrito = renglones[i]!;
    const limpio = escrito.trim();
    if (limpio.startsWith('<!--') && i <= ultimoCierre) {
      const fin = limpio.indexOf('-->', 2);
      if (fin < 0) mientras(otro => !otro.includes('-->'));
      if (fin < 0 || fin === limpio.length - 3) {
        i++;
        continue;
      }
    }
    const bloque = leerBloque(limpio);
    if (bloque) {
      yield { desde, bloque };
      continue;
    }
    i++;
    const cosa = COSA.exec(escrito);
    yield cosa ? { desde, cosa } : { desde, bloque: { tipo: 'renglon', texto: limpio } };
  }
}

export function bloquesDe(texto?: string | null): MarkdownBlock[] {
  const bloques: MarkdownBlock[] = [];
  let lista: BloqueLista | null = null;
  /** La que acaba de cerrar un renglón en blanco: lo que sigue más adentro todavía es de su última cosa. */
  let anterior: BloqueLista | null = null;
  let orilla = 0;
  for (const { cosa, bloque } of leer((texto ?? '').split('\n'))) {
    if (cosa) {
      const sangria = sangriaDe(cosa);
      if (!lista && anterior && sangria > orilla) {
        lista = anterior;
        bloques.pop();
      }
      const vaAdentro = lista !== null && sangria > orilla;
      if (!vaAdentro) orilla = sangria;
      lista = agregarCosa(cosa, vaAdentro, lista, bloques);
      anterior = lista;
      continue;
    }
    lista = null;
    if (bloque.tipo !== 'vacio') anterior = null;
    const sobra = bloque.tipo === 'vacio' && (bloques.at(-1)?.tipo ?? 'vacio') === 'vacio';
    if (!sobra) bloques.push(bloque);
  }
  return bloques;
}

/**
 * El Markdown del asistente como lo lee la persona: con esto se pinta, se copia y se exporta. Su prosa
 * pasa por `ver`; su código, lo que cita y sus tablas de datos quedan como los escribió. En ellas sólo cambian
 * el número de una corrida y las citas de normas.
 */
export function comoSeLee(markdown?: string | null): string {
  const renglones = (markdown ?? '').split('\n');
  for (const { desde, cosa, bloque } of leer(renglones)) {
    const esProsa = cosa || bloque.tipo === 'renglon' || bloque.tipo === 'titulo';
    if (esProsa) renglones[desde] = ver(renglones[desde]!);
    if (bloque?.tipo === 'tabla')
      for (let i = desde; renglones[i]?.trim().startsWith('|'); i++)
        renglones[i] = citasEnLetra(sinCorridas(renglones[i]!));
  }
  return renglones.join('\n');
}
