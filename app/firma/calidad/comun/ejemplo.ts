// Lo que contestaría el calendario de una empresa inventada sobre su revisión de calidad, en cada uno de sus momentos.
import { NUEVE_PUNTOS } from './ejemplo_puntos.ts';

type Momento = 'por_decidir' | 'en_revision' | 'terminada' | 'no_lleva';

const FIRMA = { persona_id: 'p1', nombre: 'Julián Ortega' };
const REVISOR = { persona_id: 'titular', nombre: 'Laura Medina' };
const SU_PARTE = { quien: FIRMA.nombre, fecha: '2026-10-21' };

const PROPUESTA = {
  lleva: true,
  texto:
    'Varemo propone una revisión de calidad: es el primer año que la audita el despacho, y antes la auditaba otro, y hay una duda importante sobre la empresa en funcionamiento.',
  razones: [
    {
      clave: 'primer_ano',
      texto: 'es el primer año que la audita el despacho, y antes la auditaba otro',
    },
    { clave: 'marcha', texto: 'hay una duda importante sobre la empresa en funcionamiento' },
  ],
};

const SIN_APROBAR = { politica: false, vigente: false, cambio: false, falta: [], aprobada: null };

const LLEVA = {
  ...SU_PARTE,
  lleva: true,
  revisor: REVISOR,
  contra_varemo: false,
  a_distancia: false,
  razon: 'Es el primer año y la empresa depende de que le renueven el crédito.',
};

const CONCLUSION =
  'Revisé la materialidad, los riesgos significativos y lo que dicen de la empresa en funcionamiento. Nada me preocupa.';
const NO_LLEVA = 'El crédito ya se renovó, y el equipo conoce la empresa desde antes.';

const POR_MOMENTO = {
  por_decidir: {
    texto: PROPUESTA.texto,
    impide:
      'falta que el socio que firma decida si lleva revisión de calidad (NIGC 1, párrafo 34, inciso f)',
  },
  en_revision: {
    texto:
      'La revisa Laura Medina, que no está en el equipo. Mientras no termine, el informe no se fecha.',
    impide:
      'falta que Laura Medina termine la revisión de calidad (NIGC 2, párrafos 24, inciso b, y 27)',
    decision: LLEVA,
  },
  terminada: {
    texto: `Laura Medina terminó la revisión de calidad. Su conclusión: “${CONCLUSION}”`,
    decision: LLEVA,
    terminada: {
      quien: REVISOR.nombre,
      fecha: '2027-03-20',
      sin_marcar: [],
      conclusion: CONCLUSION,
    },
  },
  no_lleva: {
    texto: `No lleva revisión de calidad: lo decidió ${FIRMA.nombre}. Su razón: “${NO_LLEVA}”`,
    decision: {
      ...SU_PARTE,
      lleva: false,
      revisor: null,
      contra_varemo: true,
      a_distancia: false,
      razon: NO_LLEVA,
    },
  },
} as const;

export const ejemploCalidad = (
  momento: Momento = 'por_decidir',
  planeacion: object = SIN_APROBAR,
) => ({
  situacion: momento,
  impide: null,
  fechado: null,
  decision: null,
  terminada: null,
  propuesta: PROPUESTA,
  socio_firma: FIRMA,
  planeacion,
  huella: `calidad-${momento}`,
  excluye: { firma: FIRMA.persona_id, antes: { p2: '2025' }, equipo: ['Ana Solís'] },
  ...POR_MOMENTO[momento],
});

const EQUIPO = {
  texto:
    'El socio que firma confirma que el equipo tiene la competencia y el tiempo (NIA 220 (Revisada), párrafos 25 a 28).',
  gente: ['Ana Solís', 'Luis Mora'],
  informe: '2027-03-28',
  huella: 'equipo',
  vigente: false,
  cambio: false,
  confirmado: null,
};
const CONFIRMADO = { ...SU_PARTE, desde: 2026 };
const EQUIPOS = {
  falta: EQUIPO,
  vigente: { ...EQUIPO, vigente: true, confirmado: CONFIRMADO },
  cambio: { ...EQUIPO, cambio: true, confirmado: CONFIRMADO },
} as const;

const ANO = 2026;

function familiaridad(anos: number) {
  const desde = ANO - anos + 1;
  const texto = {
    nada: '',
    corto: `${FIRMA.nombre} firma esta empresa desde ${desde}.`,
    largo: `${FIRMA.nombre} lleva ${anos} años firmando esta empresa: una relación así de larga puede crear una amenaza de familiaridad. Lo normal es que rote.`,
  }[anos >= 7 ? 'largo' : anos > 1 ? 'corto' : 'nada'];
  return {
    socio: FIRMA.nombre,
    persona_id: FIRMA.persona_id,
    anos,
    desde,
    texto,
    aviso: anos >= 7,
    fundamento: 'Código de Ética del IESBA, 540.3 A1 a A3',
    salida: null,
    revisor: null,
    decision: null,
    huella: `familiaridad-${anos}`,
    fundamento_salidas:
      'Código de Ética del IESBA, 540.3 A5 (rotar quita la amenaza) y 540.3 A6 (que otro revise la reduce)',
  };
}

type Juntas = 'nada' | 'toca' | 'una';

const MINUTA =
  'Ana vio dos facturas del mismo proveedor con folios seguidos y montos redondos.\nLuis revisa sus pagos de diciembre.';

const juntas = (como: Juntas) => [
  {
    momento: 'riesgos',
    titulo: 'Después de valorar los riesgos',
    toca: como === 'toca',
    platicar: [
      'dónde podrían estar mal los estados financieros, por error o por fraude',
      'quién ganaría con que salgan mejor, o peor, de lo que son',
      'qué papel responde a cada riesgo y quién lo hace',
    ],
    hecha:
      como === 'una'
        ? {
            fecha: '2026-10-22',
            quien: 'Ana Solís',
            asistieron: 'Julián, Ana y Luis',
            minuta: MINUTA,
          }
        : null,
  },
  {
    momento: 'pruebas',
    titulo: 'Después de las pruebas',
    toca: false,
    hecha: null,
    platicar: [
      'lo que vio cada quien que no cuadra con lo que dijo la empresa',
      'si alguna diferencia parece fraude y no error',
      'qué riesgo cambió y qué falta por probar',
    ],
  },
];

/** De los puntos revisados, el segundo cambió después. */
const puntos = (revisados: number) =>
  NUEVE_PUNTOS.map((punto, i) => ({
    ...punto,
    huella: `punto-${punto.clave}`,
    estado: i >= revisados ? 'sin_revisar' : i === 1 ? 'cambio' : 'revisado',
    revisiones:
      i >= revisados
        ? []
        : [
            {
              fecha: '2026-11-05',
              quien: REVISOR.nombre,
              nota: i === 0 ? 'La base es la utilidad antes de impuestos: está bien.' : '',
            },
          ],
  }));

export const ejemploRevisor = (
  revisados = 0,
  equipo: keyof typeof EQUIPOS = 'falta',
  anos = 1,
  comoVanJuntas: Juntas = 'toca',
) => ({
  puntos: puntos(revisados),
  equipo: EQUIPOS[equipo],
  familiaridad: familiaridad(anos),
  juntas: { juntas: juntas(comoVanJuntas) },
});
