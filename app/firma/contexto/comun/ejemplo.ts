// Lo que contestaría el calendario de una empresa inventada que vende abarrotes al mayoreo.
import { ejemplo as borradores } from '../../borradores/comun/ejemplo.ts';

const FUENTE =
  'INEGI, Censos Económicos 2024, datos abiertos. Los indicadores, lo típico del giro y de su tamaño los calcula Varemo con sus cifras: no son del INEGI.';
const GIRO = {
  scian: '4311',
  nombre: 'Comercio al por mayor de abarrotes y alimentos',
  fuente: 'su constancia de situación fiscal',
};
const DEL_ANALITICO = 'lo explique con evidencia';

type Tres = readonly [p25: number, p75: number, pais: number];
const indicador = (
  [clave, nombre, forma]: readonly [string, string, string],
  [p25, p75, pais]: Tres,
  giro_texto: string,
  [empresa, anterior]: readonly [number?, number?],
  [estado, lectura]: readonly [string, string],
  nota?: string,
) => ({
  clave,
  nombre,
  forma,
  p25,
  p75,
  pais,
  giro_texto,
  empresa,
  anterior,
  estado,
  lectura,
  ...(estado === 'sin_cifra' && { falta: 'la nómina, con sus cuotas y prestaciones' }),
  nota,
});

const indicadores = () => [
  indicador(
    ['margen_bruto', 'Margen bruto', 'pct'],
    [0.17, 0.24, 0.21],
    'de 17 % a 24 %',
    [0.31, 0.29],
    [
      'arriba',
      `Arriba de lo típico del giro: que el analítico de ingresos y costo de ventas ${DEL_ANALITICO}`,
    ],
  ),
  indicador(
    ['margen_operacion', 'Margen de operación', 'pct'],
    [0.03, 0.07, 0.05],
    'de 3 % a 7 %',
    [0.06, 0.05],
    ['dentro', 'Dentro de lo típico: basta con compararlo con el año anterior'],
  ),
  indicador(
    ['dias_inventario', 'Días de inventario', 'dias'],
    [28, 45, 36],
    'de 28 a 45 días',
    [74, 51],
    ['arriba', `Arriba de lo típico del giro: que el analítico de inventarios ${DEL_ANALITICO}`],
    'Con lo de 9 meses, llevado a un año completo.',
  ),
  indicador(
    ['rotacion_activo_fijo', 'Ingresos por cada peso de activo fijo', 'veces'],
    [6, 11, 8.5],
    'de 6 a 11 veces',
    [9.2, 8.8],
    ['dentro', 'Dentro de lo típico: basta con compararlo con el año anterior'],
  ),
  indicador(
    ['nomina_ingresos', 'Nómina entre ingresos', 'pct'],
    [0.05, 0.08, 0.065],
    'de 5 % a 8 %',
    [],
    [
      'sin_cifra',
      'Falta la cifra de la empresa para calcularlo: la nómina, con sus cuotas y prestaciones',
    ],
  ),
];

/** En el orden de los indicadores. */
const DE_SU_TAMANO: readonly (readonly [...Tres, texto: string, estado: string])[] = [
  [0.27, 0.32, 0.29, 'de 27 % a 32 %', 'dentro'],
  [0.04, 0.08, 0.06, 'de 4 % a 8 %', 'dentro'],
  [35, 60, 47, 'de 35 a 60 días', 'arriba'],
  [5, 10, 7.2, 'de 5 a 10 veces', 'dentro'],
  [0.06, 0.09, 0.075, 'de 6 % a 9 %', 'sin_cifra'],
];

const contraSuTamano = () =>
  indicadores().map((uno, i) => {
    const [p25, p75, pais, texto, estado] = DE_SU_TAMANO[i]!;
    const lectura =
      estado === 'dentro'
        ? 'Dentro de lo típico de las de su tamaño: basta con compararlo con el año anterior'
        : uno.lectura.replace('del giro', 'de las de su tamaño');
    return { ...uno, estado, lectura, contra: 'tamano', tamano: { p25, p75, pais, texto } };
  });

const pregunta = [
  { estrato: '1', texto: 'Hasta 10' },
  { estrato: '2', texto: 'De 11 a 50' },
  { estrato: '3', texto: 'De 51 a 250' },
  { estrato: '4', texto: 'Más de 250' },
];
const DE_11_A_50 = { estrato: '2', palabras: 'de 11 a 50 personas', pregunta };

const listo = () => ({
  estado: 'listo',
  giro: GIRO,
  fuera: 2,
  fuente: FUENTE,
  cifras_de: 'Estados financieros, borrador 2.xlsx',
  texto:
    'Con los datos de su rama del INEGI: 2 de 4 indicadores de la empresa salen de lo típico del giro.',
  sector: { codigo: '4311', nivel: 'rama', nombre: GIRO.nombre, mismo: true },
  indicadores: indicadores() as object[],
});

const conTamano = (tamano: object) => ({
  ...listo(),
  fuera: 1,
  texto:
    'Con los datos de su rama del INEGI: 1 de 4 indicadores de la empresa sale de lo típico de las de su tamaño.',
  indicadores: contraSuTamano(),
  tamano: { ...DE_11_A_50, ...tamano },
});

const aprendido = {
  estado: 'listo',
  empresas: 3,
  nivel: 'subsector',
  codigo: '431',
  nombre: 'Comercio al por mayor de abarrotes, alimentos, bebidas, hielo y tabaco',
  texto:
    'En las auditorías de 3 empresas de su subsector (431) que lleva tu despacho en la misma compu.',
  hallazgos: [
    ['Inventario lento, obsoleto o con diferencias', '2000', 'Inventarios', 3, 6],
    ['Ventas o compras en otro periodo', '4000', 'Ingresos', 2, 3],
    ['Cobro dudoso mal estimado', '1200', 'Clientes', 2, 2],
    ['Funciones que lleva una sola persona', 'sin rubro', '', 1, 1],
  ].map(([tipo, rubro, rubro_nombre, empresas, veces]) => ({
    tipo,
    rubro,
    rubro_nombre,
    empresas,
    veces,
  })),
};

const SECTORES = {
  listo,
  pocas: listo,
  sin_giro: () => ({
    estado: 'sin_giro',
    texto:
      'Todavía no tiene giro: el asistente lo toma de la constancia de situación fiscal (su actividad principal).',
  }),
  sin_cifras: () => ({
    ...listo(),
    estado: 'sin_cifras',
    fuera: 0,
    cifras_de: undefined,
    texto:
      'Con los datos de su rama del INEGI: faltan las cifras de la empresa (del borrador de los estados financieros o de la balanza).',
    indicadores: indicadores().map(({ empresa, anterior, nota, ...uno }) => ({
      ...uno,
      estado: 'sin_cifra',
    })),
  }),
  tamano: () =>
    conTamano({
      fuente: 'nomina',
      personas: 23,
      de: 'de la nómina timbrada: 23 personas en promedio al mes',
    }),
  tamano_arriba: () =>
    conTamano({
      fuente: 'respuesta',
      de: 'lo contestó Laura Campos',
      nivel: 'subsector',
      codigo: '431',
      aviso:
        'De su rama no hay datos de cada tamaño: lo de su tamaño sale de su subsector 431 (Comercio al por mayor de abarrotes, alimentos, bebidas, hielo y tabaco).',
    }),
  sin_tamano: () => ({
    ...listo(),
    tamano: {
      estrato: '',
      pregunta,
      texto: 'Falta su tamaño: cuántas personas trabajan en la empresa.',
    },
  }),
} as const;

export type Momento = keyof typeof SECTORES;

export function ejemplo(momento: Momento = 'listo') {
  const sector = SECTORES[momento]();
  if (momento === 'sin_giro') return { sector };
  const pocas = {
    estado: 'pocas',
    texto: 'Todavía hay muy pocas empresas de su giro para decir qué se suele encontrar.',
  };
  return { sector, aprendido: momento === 'pocas' ? pocas : aprendido, borradores: borradores() };
}
