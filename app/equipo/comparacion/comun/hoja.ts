// La hoja de un papel contra el del equipo: los dos lados, cada diferencia por su peso y lo que sólo trae uno.
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { sinCrudo } from '../../../cimientos/texto/comun/palabras.ts';
import {
  type ComparisonState,
  type Cual,
  contar,
  cualEs,
  estadoPapel,
  type PillQueEspera,
} from './estado.ts';
import { lista } from './leer.ts';
import type {
  Comparacion,
  ComparisonEntry,
  ComparisonItem,
  Seguimiento,
  TipoDeDiferencia,
  Veredicto,
} from './registros.ts';

export interface VerdictView extends PillQueEspera {
  razon: string | null;
  fuente: { nombre: string | null; donde: string } | null;
}

export interface Lado {
  quien: string;
  archivo: string | null;
  nombre: string | null;
  detalle: string;
}

export interface Diferencia {
  n: number;
  clave: string;
  tipo: string;
  que: string | null;
  celdas: string | null;
  varemo: string;
  equipo: string;
  diferencia: string | null;
  veredicto: VerdictView;
  seguimiento: string | null;
  /** En cuál de «Los dos juntos» se ve, si ya se armaron y son varias. */
  pagina: number | null;
}

export interface SoloUno {
  n: number;
  quien: string;
  tipo: string;
  que: string | null;
  donde: string | null;
  texto: string | null;
  veredicto: VerdictView;
  seguimiento: string | null;
  revisado: boolean;
  pagina: number | null;
}

export interface Procedimientos {
  titulo: string;
  nota: string;
  /** Por qué no se ven juntos, si no. */
  sinFoto: string | null;
  soloEquipo: SoloUno[];
  soloVaremo: SoloUno[];
  otrasPalabras: { varemo: string; equipo: string; celdas: string }[];
}

export interface ComparisonSheet {
  id: string;
  rubro: string;
  papel: string;
  estado: ComparisonState;
  cual: Cual;
  lados: [Lado, Lado];
  cuentas: (Pill & { filtro?: TipoDeDiferencia })[];
  diferencias: Diferencia[];
  derivadas: string | null;
  tituloDifs: string;
  mas: string | null;
  solo: SoloUno[];
  /** De eso, lo que no se guardó. */
  masSolo: string | null;
  procedimientos: Procedimientos | null;
  titulosDe: Record<TipoDeDiferencia, string>;
  noCuentan: string | null;
  /** Sus páginas, lado a lado; null si nadie las ha pedido. */
  foto: { paginas: number[]; nota: string | null; igual: boolean } | null;
  puedeMarcar: boolean;
  puedeFoto: boolean;
}

interface Clase {
  tipo: TipoDeDiferencia;
  etiqueta: string;
  titulos: readonly [string, string];
  pastilla: readonly [string, string];
}

const clase = (
  tipo: TipoDeDiferencia,
  etiqueta: string,
  articulos: readonly [string, string],
  una: string,
  varias: string,
): Clase => ({
  tipo,
  etiqueta,
  pastilla: [una, varias],
  titulos: [`${articulos[0]} ${una}`, `${articulos[1]} ${varias}`],
});

const ELLA = ['La', 'Las'] as const;
const EL = ['El', 'Los'] as const;

/** De la que más pesa a la que menos. */
const CLASES: readonly Clase[] = [
  clase('cifra', 'Cifra', ELLA, 'cifra distinta', 'cifras distintas'),
  clase('conclusion', 'Conclusión', ELLA, 'conclusión distinta', 'conclusiones distintas'),
  clase('nota', 'Nota', ELLA, 'nota distinta', 'notas distintas'),
  clase('mes', 'Meses revisados', EL, 'mes distinto', 'meses distintos'),
  clase('dato', 'Dato', EL, 'dato distinto', 'datos distintos'),
  clase('marca', 'Marca', ELLA, 'marca distinta', 'marcas distintas'),
];

const SOLO: Readonly<Record<string, string>> = {
  ajuste: 'Un ajuste',
  observacion: 'Una observación',
  renglon: 'Un renglón',
  hoja: 'Una hoja',
  columna: 'Una columna',
  procedimiento: 'Un procedimiento',
};

const peso = (tipo: string): number => {
  const lugar = CLASES.findIndex(una => una.tipo === tipo);
  return lugar === -1 ? 9 : lugar;
};

const EN_PESOS = new Intl.NumberFormat('es-MX', {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});

/** Como lo conoce la persona: la marca de la entrega sólo la usa Varemo. */
const sinMarca = (archivo: string): string =>
  archivo.replace(/\s*\(AGENTE\)(?=\.[a-z\d]{1,5}$|$)/i, '');

const QUIEN: Readonly<Record<string, string>> = {
  varemo: 'Varemo tenía razón',
  equipo: 'El equipo tenía razón',
  los_dos: 'Los dos: es criterio',
  no_se_sabe: 'No se sabe',
};
const CARPETA: Readonly<Record<string, string>> = {
  cliente: 'la carpeta del cliente',
  equipo: 'la carpeta del equipo',
  legajo: 'el legajo',
  trabajo: 'la carpeta de trabajo',
};

function veredictoDe(dicho: Veredicto | undefined): VerdictView {
  if (!dicho)
    return {
      tono: 'warn',
      texto: 'Por revisar contra la fuente',
      alCierre: 'Sin revisar contra la fuente',
      razon: null,
      fuente: null,
    };
  const { fuente } = dicho;
  const donde = [CARPETA[fuente?.carpeta ?? ''] ?? fuente?.nombre ?? '', fuente?.lugar];
  return {
    tono: '',
    texto: QUIEN[dicho.quien ?? ''] ?? dicho.texto ?? '',
    razon: dicho.razon ?? null,
    fuente: fuente
      ? { nombre: fuente.ruta?.split('/').at(-1) || null, donde: donde.filter(Boolean).join(' · ') }
      : null,
  };
}

const DEL_INSTRUCTIVO: Readonly<Record<string, string>> = {
  por_proponer:
    'Va a su instructivo: el paso que lo habría encontrado, con su prueba desde cero y el asistente revisor.',
  propuesta: 'Su instructivo tiene una propuesta a prueba (prueba desde cero y asistente revisor).',
  aprobada: 'Su instructivo ya trae el paso que lo encuentra.',
  no_paso: 'La propuesta a su instructivo no pasó su prueba.',
};

function seguimientoDe(dicho: Seguimiento | undefined): string | null {
  const { tipo, estado = '', pendiente } = dicho ?? {};
  if (tipo === 'instructivo') return DEL_INSTRUCTIVO[estado] ?? null;
  if (tipo !== 'pendiente') return null;
  return estado === 'anotado'
    ? `Pasó a los pendientes del encargado${pendiente ? ` (${pendiente})` : ''}.`
    : 'Va a los pendientes del encargado, como pregunta.';
}

/** Dónde está en uno de los dos. */
function lugarEn(una: ComparisonItem, quien: 'varemo' | 'equipo'): string | null {
  const { celda } = una;
  const suya = typeof celda === 'string' ? celda : celda?.[quien];
  if (!suya) return null;
  const hoja =
    quien === 'equipo' && typeof celda !== 'string' ? (una.hoja_equipo ?? una.hoja) : una.hoja;
  return hoja ? `${hoja}!${suya}` : suya;
}

function celdasDe(una: ComparisonItem): string | null {
  const [varemo, equipo] = [lugarEn(una, 'varemo'), lugarEn(una, 'equipo')];
  if (!varemo && !equipo) return una.hoja ? `Hoja ${una.hoja}` : null;
  if (varemo === equipo) return `${varemo}, en los dos`;
  return [varemo && `${varemo} en el de Varemo`, equipo && `${equipo} en el del equipo`]
    .filter(Boolean)
    .join(' · ');
}

const cuanto = (n: number | undefined): string | null =>
  typeof n === 'number' && Number.isFinite(n) && n !== 0
    ? `Diferencia: ${EN_PESOS.format(Math.abs(n))}`
    : null;

const SIN_PAGINAS = 'No se pudieron armar las páginas.';
const SE_IMPRIMEN = /\.(?:xlsx|docx)$/i;

/** Con una sola página no hay cuál decir. */
function paginaDe({ foto }: Comparacion, { n }: ComparisonItem): number | null {
  const paginas = lista(foto?.paginas);
  if (paginas.length < 2) return null;
  return paginas.find(({ cosas }) => cosas?.includes(n))?.pagina ?? null;
}

/** Juntos se comparan por lugar: saldría casi todo en rojo. */
const seMovieron = ({ procedimientos }: Comparacion): boolean =>
  Boolean(procedimientos && !procedimientos.en_su_lugar);

function fotoDe(comparacion: Comparacion): ComparisonSheet['foto'] {
  const { foto } = comparacion;
  if (!foto || seMovieron(comparacion)) return null;
  return {
    paginas: lista(foto.paginas).map(({ pagina }) => pagina),
    nota: foto.nota ? sinCrudo(foto.nota, SIN_PAGINAS) : null,
    igual: foto.igual === true,
  };
}

/** Las que no se guardaron también se ven en sus páginas. */
function lasDemas(mas: number, enPaginas: boolean): string | null {
  if (mas === 0) return null;
  if (!enPaginas) return `Y ${contar(mas, 'diferencia más', 'diferencias más')}.`;
  return mas === 1
    ? 'La otra está en “Los dos juntos”.'
    : `Las otras ${mas} están en “Los dos juntos”.`;
}

const deDiferencia = (una: ComparisonItem, comparacion: Comparacion): Diferencia => ({
  n: una.n,
  clave: una.tipo,
  que: una.que ?? null,
  celdas: celdasDe(una),
  tipo: CLASES.find(({ tipo }) => tipo === una.tipo)?.etiqueta ?? una.tipo,
  varemo: una.varemo ?? '',
  equipo: una.equipo ?? '',
  diferencia: cuanto(una.diferencia),
  veredicto: veredictoDe(una.veredicto),
  seguimiento: seguimientoDe(una.seguimiento),
  pagina: paginaDe(comparacion, una),
});

function deSoloUno(una: ComparisonItem, comparacion: Comparacion): SoloUno {
  const quien = una.quien === 'varemo' ? 'varemo' : 'equipo';
  return {
    n: una.n,
    quien: quien === 'varemo' ? 'Sólo en el de Varemo' : 'Sólo en el del equipo',
    tipo: SOLO[una.tipo] ?? 'Algo',
    que: una.que ?? null,
    donde: lugarEn(una, quien),
    texto: una.texto ?? null,
    veredicto: veredictoDe(una.veredicto),
    seguimiento: seguimientoDe(una.seguimiento),
    revisado: Boolean(una.veredicto),
    pagina: paginaDe(comparacion, una),
  };
}

function ladosDe(entrada: ComparisonEntry): [Lado, Lado] {
  const { varemo, equipo, pareja, terminado } = entrada;
  const el = fechaCorta(varemo?.fecha);
  const como = entrada.estado_varemo === 'revisado' ? 'Aprobado por el equipo' : 'Terminado';
  const enDuda = pareja?.estado === 'en_duda';
  const detalles = () => {
    if (equipo)
      return [
        equipo.guardo && `Lo guardó al último ${equipo.guardo}`,
        terminado?.estado === 'terminado' ? terminado.razon : 'Todavía en curso',
      ]
        .filter(Boolean)
        .join(' · ');
    if (enDuda) {
      const cuantos = lista(pareja?.candidatos).length === 2 ? 'dos' : 'varios';
      return `Le quedan casi igual ${cuantos} de su carpeta: arriba, cuáles.`;
    }
    return pareja?.cerca
      ? 'El de su nombre que está en su carpeta tiene otras hojas y títulos: arriba, cuál.'
      : 'Todavía no está en la carpeta del equipo';
  };
  return [
    {
      quien: 'Varemo',
      archivo: varemo?.archivo ?? null,
      nombre: varemo?.archivo ? sinMarca(varemo.archivo) : null,
      detalle: el ? `${como} el ${el}` : como,
    },
    {
      quien: 'El equipo',
      archivo: equipo?.archivo ?? null,
      detalle: detalles(),
      nombre: equipo?.archivo ?? (enDuda ? 'Todavía no se sabe cuál' : null),
    },
  ];
}

function cuentasDe({ estado, cuentas }: Comparacion): ComparisonSheet['cuentas'] {
  // De lo que no se pudo comparar no se sabe cuánto es igual.
  if (!estado || estado === 'no_se_pudo') return [];
  const iguales = CLASES.reduce((suma, { tipo }) => suma + (cuentas?.[tipo]?.iguales ?? 0), 0);
  const pastilla = iguales === 1 ? 'dato igual' : 'datos iguales';
  return [
    { tono: 'ok', texto: `${conComas(iguales)} ${pastilla}` },
    ...CLASES.flatMap(({ tipo, pastilla: [una, varias] }) => {
      const n = cuentas?.[tipo]?.distintas ?? 0;
      return n > 0 ? [{ tono: 'warn', texto: contar(n, una, varias), filtro: tipo }] : [];
    }),
  ];
}

function tituloDe({ tipo, titulos, pastilla }: Clase, listadas: number, distintas: number): string {
  const [una, varias] = titulos;
  const [articulo] = varias.split(' ');
  if (tipo !== 'mes' && distintas > listadas)
    return `${articulo === 'Los' ? 'Los primeros' : 'Las primeras'} ${listadas} de ${distintas} ${pastilla[1]}`;
  return listadas === 1 ? una : `${articulo} ${listadas}${varias.slice(articulo!.length)}`;
}

function tituloDiferencias(guardadas: number, mas: number, todas: number): string {
  if (mas > 0) return `Las primeras ${guardadas} de ${todas} diferencias`;
  return todas === 1 ? 'La diferencia' : `Las ${todas} diferencias`;
}

function noCuentan({ ignoradas }: Comparacion): string | null {
  const { firma = 0, ceros = 0 } = ignoradas ?? {};
  if (firma > 0) {
    const vacias =
      ceros === 1 ? '1 cero contra una celda vacía' : `${ceros} ceros contra celdas vacías`;
    const suyas = contar(firma, 'celda', 'celdas');
    return `No cuentan: ${suyas} de la firma y la fecha de quien lo hizo${ceros > 0 ? `, ni ${vacias}` : ''}.`;
  }
  if (ceros === 0) return null;
  return ceros === 1
    ? 'No cuenta: 1 cero contra una celda vacía.'
    : `No cuentan: ${ceros} ceros contra celdas vacías.`;
}

function procedimientosDe(papel: string, comparacion: Comparacion): Procedimientos | null {
  const { procedimientos } = comparacion;
  if (!procedimientos) return null;
  const { titulo = '', iguales = 0, otras_palabras } = procedimientos;
  const suyos = lista(comparacion.solo_uno)
    .filter(({ tipo }) => tipo === 'procedimiento')
    .map(una => deSoloUno(una, comparacion));
  const deVaremo = ({ quien }: SoloUno) => quien.includes('Varemo');
  const movidos = seMovieron(comparacion);
  const es = /procedim/i.test(titulo) || /programa|lista|procedim/i.test(papel);
  return {
    titulo: es ? 'Por procedimiento' : 'Por renglón',
    nota: `Sus renglones ${movidos ? 'no están en el mismo lugar, así que ' : ''}se emparejaron por su texto: ${iguales} ${iguales === 1 ? 'dice' : 'dicen'} lo mismo.`,
    sinFoto: movidos
      ? 'Por eso no se ofrece “Ver los dos juntos”: compara por lugar, y saldría casi todo en rojo.'
      : null,
    soloEquipo: suyos.filter(una => !deVaremo(una)),
    soloVaremo: suyos.filter(deVaremo),
    otrasPalabras: lista(otras_palabras).map(({ varemo, equipo }) => ({
      varemo: varemo?.texto ?? '',
      equipo: equipo?.texto ?? '',
      celdas: `${varemo?.celda} en el de Varemo · ${equipo?.celda} en el del equipo`,
    })),
  };
}

export function paraHoja(entrada: ComparisonEntry | null): ComparisonSheet | null {
  if (!entrada) return null;
  const { papel = '', comparacion = {} } = entrada;
  const cual = cualEs(entrada);
  const guardadas = lista(comparacion.diferencias);
  const propias = guardadas
    .filter(una => !una.deriva)
    .toSorted((a, b) => peso(a.tipo) - peso(b.tipo));
  const { mas = 0, derivan_de_mas = 0, solos_de_mas = 0 } = comparacion;
  const derivadas = guardadas.length - propias.length + derivan_de_mas;
  const foto = fotoDe(comparacion);
  const archivos = [entrada.varemo?.archivo, entrada.equipo?.archivo];
  const cambian = derivadas === 1 ? 'cifra más cambia' : 'cifras más cambian';
  return {
    id: String(entrada.id),
    rubro: String(entrada.rubro ?? ''),
    papel,
    cual,
    estado: estadoPapel(entrada),
    lados: ladosDe(entrada),
    cuentas: cuentasDe(comparacion),
    diferencias: propias.map(una => deDiferencia(una, comparacion)),
    derivadas:
      derivadas > 0
        ? `${derivadas} ${cambian} sólo porque cambió otra (la misma fórmula en los dos).`
        : null,
    tituloDifs: tituloDiferencias(guardadas.length, mas, propias.length + derivadas + mas),
    mas: lasDemas(mas, Boolean(foto?.paginas.length)),
    solo: lista(comparacion.solo_uno)
      .filter(({ tipo }) => tipo !== 'procedimiento')
      .map(una => deSoloUno(una, comparacion)),
    masSolo: solos_de_mas > 0 ? `Y ${contar(solos_de_mas, 'cosa más', 'cosas más')}.` : null,
    procedimientos: procedimientosDe(papel, comparacion),
    titulosDe: Object.fromEntries(
      CLASES.map(una => {
        const listadas = propias.filter(({ tipo }) => tipo === una.tipo).length;
        const todas = comparacion.cuentas?.[una.tipo]?.distintas ?? 0;
        // Las que siguen a otra se cuentan abajo, y siempre son cifras.
        const distintas = todas - (una.tipo === 'cifra' ? derivadas : 0);
        return [una.tipo, tituloDe(una, listadas, distintas)];
      }),
    ) as ComparisonSheet['titulosDe'],
    noCuentan: noCuentan(comparacion),
    foto,
    puedeMarcar: cual === 'en_curso' && Boolean(entrada.equipo),
    puedeFoto:
      !seMovieron(comparacion) &&
      (cual === 'igual' || cual === 'diferencias') &&
      archivos.every(archivo => SE_IMPRIMEN.test(archivo ?? '')),
  };
}
