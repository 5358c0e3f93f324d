// El Markdown del asistente, en bloques: lo que se pinta, lo que se copia y lo que se exporta salen de
// la misma lectura, en una sola pasada por sus renglones.

export type TipoDeLista = 'ul' | 'ol';

export interface ListaAdentro {
  tipo: TipoDeLista;
  renglones: string[];
}

export interface CosaDeLista {
  texto: string;
  adentro: ListaAdentro[];
}

export interface FilaDeTabla {
  cabeza: boolean;
  celdas: string[];
}

export interface BloqueLista {
  tipo: TipoDeLista;
  /** El número de la primera; 1 en las de viñetas. */
  inicio: number;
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
const COSA = /^(\s*)(?:[-*•]|(\d+)[.)])\s+(.*)$/s;
const SEPARADOR = /^\|?(?:\s*:?-{2,}:?\s*\|)+(?:\s*:?-{2,}:?\s*)?$/;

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

/** Agrega una cosa a la lista abierta, o empieza otra; contesta la que queda abierta. */
function agregarCosa(
  [, sangria, numero, texto]: RegExpExecArray,
  abierta: BloqueLista | null,
  bloques: MarkdownBlock[],
): BloqueLista {
  const tipo = numero ? 'ol' : 'ul';
  const limpio = texto!.trimEnd();
  const ultima = abierta?.renglones.at(-1);
  if (sangria && abierta && ultima) {
    const adentro = ultima.adentro.find(otra => otra.tipo === tipo);
    if (adentro) adentro.renglones.push(limpio);
    else ultima.adentro.push({ tipo, renglones: [limpio] });
    return abierta;
  }
  let lista = abierta;
  if (lista?.tipo !== tipo) {
    lista = { tipo, inicio: Number(numero ?? 1), renglones: [] };
    bloques.push(lista);
  }
  lista.renglones.push({ texto: limpio, adentro: [] });
  return lista;
}

export function bloquesDe(texto?: string | null): MarkdownBlock[] {
  const renglones = (texto ?? '').split('\n');
  const bloques: MarkdownBlock[] = [];
  let lista: BloqueLista | null = null;
  let i = 0;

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
  const leer = (limpio: string): MarkdownBlock | null => {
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
    const escrito = renglones[i]!;
    const limpio = escrito.trim();
    if (limpio.startsWith('<!--')) {
      const fin = limpio.indexOf('-->', 2);
      if (fin < 0) mientras(otro => !otro.includes('-->'));
      if (fin < 0 || fin === limpio.length - 3) {
        i++;
        continue;
      }
    }
    const bloque = leer(limpio);
    if (bloque) {
      lista = null;
      const sobra = bloque.tipo === 'vacio' && (bloques.at(-1)?.tipo ?? 'vacio') === 'vacio';
      if (!sobra) bloques.push(bloque);
      continue;
    }
    i++;
    const cosa = COSA.exec(escrito);
    lista = cosa && agregarCosa(cosa, lista, bloques);
    if (!cosa) bloques.push({ tipo: 'renglon', texto: limpio });
  }
  return bloques;
}
