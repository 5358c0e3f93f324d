// Lo que no cuadra, renglón por renglón. Una cifra que no cuadra lleva el suyo; lo que sólo falta explicar va junto,
// para que no la tape.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import type { CuadreFinal, Diferencia } from './registro.ts';

export interface TieOutRow {
  tipo: string;
  titulo: string;
  tema: string;
  tono: 'rojo' | 'espera' | 'listo' | '';
  chip: string;
  /** Cada etiqueta con su texto; sin etiqueta, es una frase. */
  renglones: [string, string][];
  nota: string;
  linea?: string;
  lista?: string[];
}

const EN_PESOS = new Intl.NumberFormat('en-US', {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});

export const dinero = (importe: unknown): string =>
  typeof importe === 'number' && Number.isFinite(importe)
    ? `${importe < 0 ? '-' : ''}$${EN_PESOS.format(Math.abs(importe))}`
    : 'sin cifra';

const CHIPS: Readonly<Record<string, string>> = {
  balance: 'No cuadra',
  suma: 'La suma no cuadra',
  papel: 'No cuadra con su papel',
  nota: 'No cuadra con su nota',
  anterior: 'No coincide con lo dictaminado',
};
const PESA: Readonly<Record<string, string>> = {
  global: 'Pasa la materialidad global.',
  ejecucion: 'Pasa la materialidad de ejecución.',
};
const SE_PRESENTO =
  'Lo comparativo coincide con lo que se presentó el año pasado; si se reformuló, se revela y se explica.';

const juntos = (...partes: (string | false | undefined)[]): string =>
  partes.filter(Boolean).join(', ');

const hay = (valor: unknown): boolean => valor !== null && valor !== undefined;

function queSuma({ desde, hasta }: Diferencia): string {
  if (!desde) return '';
  return hasta && hasta !== desde ? ` (de “${desde}” a “${hasta}”)` : ` (“${desde}”)`;
}

/** Su título, su tema y las dos cifras que se compararon. */
function loComparado(
  una: Diferencia,
  anterior: string,
): Pick<TieOutRow, 'titulo' | 'tema' | 'renglones'> {
  const { linea = '', hoja = '', ref = '' } = una;
  const importe = dinero(una.importe);
  const cifra = dinero(una.cifra);
  const enEse = una.columna === 'anterior' && `en ${anterior}`;
  switch (una.tipo) {
    case 'balance':
      return {
        titulo: enEse ? `El balance de ${anterior}` : 'El balance',
        tema: '',
        renglones: [
          ['El activo', importe],
          ['El pasivo y el capital', cifra],
        ],
      };
    case 'suma':
      return {
        titulo: linea,
        tema: juntos(hoja, enEse),
        renglones: [
          ['Dice', importe],
          ['Suman sus renglones', cifra + queSuma(una)],
        ],
      };
    case 'papel':
      return {
        titulo: linea,
        tema: ref,
        renglones: [
          ['En el estado', importe],
          ['En su papel', cifra],
        ],
      };
    case 'nota':
      return {
        titulo: linea,
        tema: juntos(ref, enEse),
        renglones: [
          ['En el estado', importe],
          ['En la nota', hay(una.cifra) ? cifra : 'ninguna cifra de la nota es ésa'],
        ],
      };
    default:
      return {
        titulo: linea,
        tema: hoja,
        renglones: [
          [`En el borrador, ${anterior}`, importe],
          ['En lo dictaminado', cifra],
        ],
      };
  }
}

function filaDe(una: Diferencia, anterior: string): TieOutRow {
  const { renglones, ...comparado } = loComparado(una, anterior);
  if (hay(una.diferencia)) renglones.push(['Diferencia', dinero(una.diferencia)]);
  const notas = [una.tipo === 'anterior' && SE_PRESENTO, PESA[una.pesa ?? '']];
  return {
    tipo: una.tipo,
    ...comparado,
    tono: 'rojo',
    chip: CHIPS[una.tipo]!,
    renglones,
    nota: notas.filter(Boolean).join(' '),
    linea: una.linea ?? '',
  };
}

function juntas(
  tipo: string,
  titulo: string,
  tono: TieOutRow['tono'],
  frase: string,
  lista: string[],
): TieOutRow[] {
  const chip = plural(lista.length, 'renglón', 'renglones');
  const fila = { tipo, titulo, tema: '', tono, chip, nota: '', lista };
  return lista.length > 0 ? [{ ...fila, renglones: [['', frase]] }] : [];
}

const conImporte = ({ linea = '', importe }: Pick<Diferencia, 'linea' | 'importe'>): string =>
  `${linea}: ${dinero(importe)}`;

const conSuRubro = (una: Diferencia): string => {
  const rubro = /rubro ([^ ]+)/.exec(una.por_que ?? '')?.[1];
  return `${conImporte(una)}${rubro ? ` (rubro ${rubro})` : ''}`;
};

export const seCotejanAMano = ({ partes }: CuadreFinal): string[] =>
  (partes?.papeles?.a_mano ?? [])
    .filter(una => una.linea)
    .map(una => `${conImporte(una)}${una.ref ? ` (${una.ref})` : ''}`);

export interface Clases {
  /** Las cifras que no cuadran. */
  cifras: Diferencia[];
  sinPapel: Diferencia[];
  nuevos: Diferencia[];
}

export function porClase({ diferencias = [] }: CuadreFinal): Clases {
  const nuevos = diferencias.filter(una => una.tipo === 'anterior' && una.nuevo);
  return {
    cifras: diferencias.filter(una => Object.hasOwn(CHIPS, una.tipo) && !nuevos.includes(una)),
    sinPapel: diferencias.filter(una => una.tipo === 'sin_papel'),
    nuevos,
  };
}

/** `anterior` es el año pasado, o cómo se dice si no se sabe el ejercicio. */
export const filas = (
  { cifras, sinPapel, nuevos }: Clases,
  aMano: string[],
  anterior: string,
  fechado = false,
): TieOutRow[] => [
  ...cifras.map(una => filaDe(una, anterior)),
  ...juntas(
    'no_estaban',
    'No estaban en lo dictaminado',
    'espera',
    `El borrador les da cifra de ${anterior}, pero lo dictaminado no trae su renglón: si se reclasificaron o cambiaron de nombre, se explica en las notas; si son casi todos, revisa que el archivo sea lo dictaminado.`,
    nuevos.map(conImporte),
  ),
  ...juntas(
    'sin_papel',
    'Sin papel que los soporte',
    'espera',
    'Ningún papel de su rubro en el alcance los soporta: falta un papel, o los cubre otro y se dice cuál.',
    sinPapel.map(conSuRubro),
  ),
  ...juntas(
    'a_mano',
    'Se cotejan a mano',
    '',
    `Tienen papel, pero el papel no nombra su cifra: se cotejan contra el papel${fechado ? '' : ' antes de firmar'}.`,
    aMano,
  ),
];
