// Lo que contestaría el calendario de una empresa inventada sobre su evidencia y sus riesgos. Cada vez es otro registro:
// una escena lo puede cambiar sin que lo vea la siguiente.
export const QUIEN = 'Laura Campos';

const PUNTOS = {
  tercero: 1,
  despacho: 1,
  empresa: 0,
  original: 1,
  copia: 0,
  obtenida: 1,
  entregada: 0,
};
const DE = { tercero: 'De un tercero', despacho: 'Del despacho', empresa: 'De la empresa' };
const FORMA = { original: 'original', copia: 'copia (escaneada o en imagen)' };
const COMO = { obtenida: 'obtenida por el auditor', entregada: 'entregada por la empresa' };
const CARPETA = { cliente: 'Carpeta del cliente', equipo: 'Carpeta del equipo' };

interface Mas {
  supuesto?: string[];
  /** Lo que sigue de sus tres respuestas. */
  fin?: string;
}

/** Una fuente como la califica el programa: por sus tres respuestas. */
function fuente(
  donde: keyof typeof CARPETA,
  nombre: string,
  [de, forma, como]: readonly [keyof typeof DE, keyof typeof FORMA, keyof typeof COMO],
  { supuesto = [], fin = '.' }: Mas = {},
) {
  const puntos = PUNTOS[de] + PUNTOS[forma] + PUNTOS[como];
  const supone = supuesto.length > 0 ? ' (se supone)' : '';
  return {
    nombre,
    donde: CARPETA[donde],
    cuenta: true,
    de,
    forma,
    como,
    puntos,
    supuesto,
    nivel: puntos === 3 ? 'fuerte' : puntos === 2 ? 'media' : 'debil',
    texto: `${DE[de]}${supone}, ${FORMA[forma]}, ${COMO[como]}${fin}`,
  };
}

const DEL_ANO_PASADO = {
  nombre: 'Bancos (año pasado).xlsx',
  donde: 'Legajo del año pasado',
  cuenta: false,
  supuesto: [],
  texto: 'Del año pasado: no es evidencia de este año.',
};

const DE_ELLA = ['empresa', 'original', 'entregada'] as const;
const POR_ELLA = ['tercero', 'original', 'entregada'] as const;
const DIRECTO = ['tercero', 'original', 'obtenida'] as const;

type Fuentes = readonly (ReturnType<typeof fuente> | typeof DEL_ANO_PASADO)[];

function papel(
  rubro: string,
  nombre: string,
  [nivel, texto]: readonly [string, string],
  fuentes: Fuentes,
  riesgo: string | null = null,
) {
  return {
    rubro,
    papel: nombre,
    estado: 'revisado',
    riesgo,
    nivel,
    texto,
    fuentes,
    pide_mas: riesgo !== null,
    se_supuso: fuentes.flatMap(({ supuesto }) => supuesto),
  };
}

const NINGUNA = ['debil', 'Ninguna de sus 2 fuentes llega a media.'] as const;
const loMasFuerte = (nivel: string, nombre: string, dice: string) =>
  [nivel, `Lo más fuerte, “${nombre}”: ${dice}.`] as const;
const ENTREGADA = 'de un tercero, original, entregada por la empresa';
const OBTENIDA = 'de un tercero, original, obtenida por el auditor';

const semaforo = () => ({
  ejercicio: '2026',
  cuantos: { fuerte: 1, media: 2, debil: 2 },
  pide_mas: 2,
  papeles: [
    papel(
      ...(['4000', 'Ventas - Pruebas sustantivas', NINGUNA] as const),
      [
        fuente('cliente', 'Auxiliar de ventas.xlsx', DE_ELLA),
        fuente('cliente', 'Contratos de venta.pdf', ['empresa', 'copia', 'entregada'], {
          supuesto: ['de'],
        }),
      ],
      'reconocimiento de ingresos',
    ),
    papel(
      ...(['1500', 'Inventarios - Valuación'] as const),
      loMasFuerte('media', 'Facturas de compra de diciembre', ENTREGADA),
      [
        fuente('cliente', 'Facturas de compra de diciembre.pdf', POR_ELLA),
        fuente('cliente', 'Costeo del inventario.xlsx', DE_ELLA),
      ],
      'valuación del inventario',
    ),
    papel(
      '9000',
      'Gastos de operación - Revisión',
      ['debil', 'No cita fuentes de este año: sus cifras no dicen de dónde salen.'],
      [],
    ),
    papel(
      ...(['5000', 'Proveedores - Circularización'] as const),
      loMasFuerte('media', 'Respuesta de Aceros Inventados', ENTREGADA),
      [fuente('equipo', 'Respuesta de Aceros Inventados.pdf', POR_ELLA)],
    ),
    papel(
      ...(['500', 'Bancos - Conciliaciones'] as const),
      loMasFuerte('fuerte', 'Confirmación del banco', OBTENIDA),
      [
        fuente('equipo', 'Confirmación del banco.pdf', DIRECTO),
        fuente('cliente', 'Estado de cuenta diciembre.pdf', POR_ELLA),
        DEL_ANO_PASADO,
      ],
    ),
  ],
  markdown:
    '# Lo fuerte de la evidencia, ejercicio 2026\n\n## Bancos - Conciliaciones (rubro 500): fuerte\n\nLo más fuerte, “Confirmación del banco”.\n',
});

const responde = (rubro: string, nombre: string, aprobado: boolean, evidencia: string) => ({
  rubro,
  papel: nombre,
  estado: aprobado ? 'revisado' : 'listo',
  aprobado,
  evidencia,
});

const riesgo = (id: string, nombre: string, estado: string, mas: object) => ({
  id,
  riesgo: nombre,
  estado,
  afirmacion: null as string | null,
  significativo: true,
  origen: 'norma',
  donde: 'La norma, en toda auditoría',
  cambio: false,
  respuesta: [] as ReturnType<typeof responde>[],
  conclusion: null as object | null,
  ...mas,
});

const ELUSION = () =>
  riesgo('RN2', 'Elusión de controles por la dirección (en toda entidad)', 'sin_respuesta', {
    afirmacion: 'todas, en los asientos de diario y del cierre',
  });
const LOS_DEMAS = () => [
  riesgo('RS1a2b3c', 'Valuación del inventario de lento movimiento', 'sin_conclusion', {
    origen: 'planeacion',
    donde: '1500 Inventarios',
    respuesta: [
      responde('1500', 'Inventarios - Valuación', true, 'media'),
      responde('1500', 'Inventarios - Toma física', true, 'fuerte'),
    ],
  }),
  riesgo(
    'RN1',
    'Fraude en el reconocimiento de ingresos (se presume en toda auditoría)',
    'en_curso',
    {
      afirmacion: 'ocurrencia y corte',
      respuesta: [
        responde('4000', 'Ventas - Pruebas sustantivas', false, 'debil'),
        responde('4000', 'Ventas - Corte', true, 'media'),
      ],
    },
  ),
  riesgo('R1', 'Integridad de los pasivos con proveedores', 'concluido', {
    afirmacion: 'integridad',
    significativo: false,
    origen: 'matriz',
    donde: 'La matriz de riesgos',
    respuesta: [responde('5000', 'Proveedores - Circularización', true, 'media')],
    conclusion: {
      texto:
        'Los pasivos con proveedores están completos: las respuestas y los pagos de enero no traen nada sin registrar.',
      quien: QUIEN,
    },
  }),
];

const TITULO_RIESGOS = '# La matriz de riesgos ligada a sus papeles, ejercicio 2026';

export const ejemplo = () => ({
  semaforo: semaforo(),
  riesgos: {
    ejercicio: '2026',
    cuantos: { sin_respuesta: 1, sin_conclusion: 1, en_curso: 1, concluido: 1 },
    riesgos: [ELUSION(), ...LOS_DEMAS()],
    markdown: `${TITULO_RIESGOS}\n\n## Elusión de controles por la dirección (en toda entidad): sin respuesta\n`,
  },
});

/** Con el origen de cada documento ya dicho. */
export const ejemploOrigen = () => ({
  semaforo: {
    ejercicio: '2026',
    cuantos: { fuerte: 3, media: 1, debil: 1 },
    pide_mas: 0,
    papeles: [
      papel('3500', 'Revisión de contratos de activos intangibles', NINGUNA, [
        fuente('cliente', 'Balanza de comprobación.xlsx', DE_ELLA),
        fuente('cliente', 'Licencia de software.pdf', ['tercero', 'copia', 'entregada']),
      ]),
      papel(
        ...(['5000', 'Confirmaciones de cuentas por pagar'] as const),
        loMasFuerte('media', 'Respuesta de Aceros Inventados', ENTREGADA),
        [
          fuente('equipo', 'Respuesta de Aceros Inventados.pdf', POR_ELLA),
          fuente('cliente', 'Compra de materia prima.xml', POR_ELLA, {
            fin: '. El SAT la tiene cancelada.',
          }),
        ],
      ),
      papel(
        ...(['2000', 'Corte de operaciones de inventarios'] as const),
        loMasFuerte(
          ...(['fuerte', 'Conteo de la toma física'] as const),
          'del despacho, original, obtenida por el auditor',
        ),
        [
          fuente('equipo', 'Conteo de la toma física.xlsx', ['despacho', 'original', 'obtenida']),
          fuente('cliente', 'Kárdex de diciembre.xlsx', DE_ELLA),
        ],
      ),
      papel(
        ...(['500', 'Confirmaciones de efectivo en caja y bancos'] as const),
        loMasFuerte('fuerte', 'Respuesta del banco', OBTENIDA),
        [
          fuente('equipo', 'Respuesta del banco.pdf', DIRECTO),
          fuente('cliente', 'Estado de cuenta diciembre.pdf', POR_ELLA),
        ],
      ),
      papel(
        ...(['8500', 'Pruebas posteriores de costo de ventas'] as const),
        loMasFuerte(
          ...(['fuerte', 'Compra de insumos'] as const),
          `${OBTENIDA} (comprobada en lo que bajó del SAT)`,
        ),
        [
          fuente('cliente', 'Compra de insumos.xml', DIRECTO, {
            fin: ' (comprobada en lo que bajó del SAT).',
          }),
          fuente('cliente', 'Balanza de comprobación.xlsx', DE_ELLA),
        ],
      ),
    ],
    markdown: '# Lo fuerte de la evidencia, ejercicio 2026\n',
  },
  riesgos: null,
});

type Decidido = readonly [estado: string, riesgo: object | null, decision: object | null];
const POR_DECIDIR: Decidido = ['propuesto', null, null];
const DEL_CIERRE = ['ajuste de los últimos días', 'cierre', 'sin descripción'];
const DIARIO_14 = [
  'Diario 14 (dic 2026)',
  'ajuste de los últimos días (25), sin descripción (15), cierre (10), importe redondo (10) y fin de semana (5)',
] as const;

function indicio(
  [cuenta, nombre, aseveracion]: readonly [string, string, string],
  [polizas, importe, puntaje]: readonly [number, number, number],
  senales: readonly string[],
  [poliza, porQue]: readonly [string, string],
  [estado, riesgo, decision]: Decidido = POR_DECIDIR,
) {
  return {
    clave: `${cuenta}|${aseveracion}`,
    cuenta,
    nombre,
    aseveracion,
    polizas,
    importe,
    puntaje_max: puntaje,
    senales,
    estado,
    riesgo,
    decision,
    crecio: false,
    ejemplos: [{ poliza, puntaje, por_que: `${puntaje} de 100: ${porQue}` }],
    propuesta: `Pólizas de puntaje alto en ${cuenta} ${nombre}: posible incorrección en su ${aseveracion}`,
  };
}

const decidio = (decision: string, mas: object) => ({
  decision,
  quien: QUIEN,
  fecha: '2026-11-07T15:30:00.000Z',
  polizas: 1,
  puntaje_max: 45,
  ...mas,
});

/** Con lo que señalan las pólizas del año. */
export const ejemploPuntaje = () => {
  const incobrables = indicio(
    ['6105', 'Gasto por estimación de cuentas incobrables', 'valuación'],
    [1, 40_000, 45],
    ['ajuste de los últimos días', 'cierre', 'importe redondo'],
    ['Diario 15 (dic 2026)', 'ajuste de los últimos días (25), cierre (10) e importe redondo (10)'],
    ['en_la_matriz', { id: 'R2', estado: 'sin_respuesta' }, decidio('matriz', { id: 'R2' })],
  );
  const { markdown, ...suyos } = ejemplo().riesgos;
  return {
    semaforo: semaforo(),
    riesgos: {
      ...suyos,
      cuantos: { sin_respuesta: 2, sin_conclusion: 1, en_curso: 1, concluido: 1 },
      riesgos: [
        {
          ...ELUSION(),
          polizas:
            '9 de las 1,240 pólizas del año tienen puntaje alto; se juntan en 4101 Ventas nacionales (corte) y 1201 Clientes (existencia).',
        },
        riesgo('R2', incobrables.propuesta, 'sin_respuesta', {
          afirmacion: 'valuación',
          significativo: false,
          indicio: incobrables.clave,
          origen: 'matriz',
          donde: 'La matriz de riesgos, desde lo que señalan las pólizas',
        }),
        ...LOS_DEMAS(),
      ],
      indicios: {
        poblacion: 1240,
        altas: 9,
        medias: 31,
        umbral: 40,
        por_decidir: 3,
        fecha: '2026-11-07T09:30:00-06:00',
        detalle: 'Diario general 2026.xlsx',
        indicios: [
          indicio(['4101', 'Ventas nacionales', 'corte'], [4, 386_000, 65], DEL_CIERRE, DIARIO_14),
          indicio(['1201', 'Clientes', 'existencia'], [4, 386_000, 65], DEL_CIERRE, DIARIO_14),
          indicio(
            ['2101', 'Proveedores', 'integridad'],
            [3, 61_728.35, 55],
            ['usuario poco frecuente', 'sin descripción', 'se revierte'],
            [
              'Diario 31 (jul 2026)',
              'usuario poco frecuente (20), se revierte (20) y sin descripción (15)',
            ],
            [
              'ya_nombrado',
              {
                id: 'R1',
                riesgo: 'Integridad de los pasivos con proveedores',
                estado: 'concluido',
              },
              null,
            ],
          ),
          incobrables,
          indicio(
            ['3101', 'Capital social', 'clasificación'],
            [1, 70_000, 40],
            ['capital o cuenta puente', 'sin descripción', 'fin de semana'],
            [
              'Diario 22 (sep 2026)',
              'capital o cuenta puente (20), sin descripción (15) y fin de semana (5)',
            ],
            [
              'descartado',
              null,
              decidio('descartado', {
                porque: 'Es el aumento de capital del acta de marzo, ya revisado en su papel.',
              }),
            ],
          ),
        ],
      },
      markdown: `${markdown}\n# Lo que proponen las pólizas\n`,
    },
  };
};
