// Lo que un despacho inventado lleva de su calidad a media temporada: algo decidido, algo a medias y algo por hacer.
import { hoyIso } from '../../../../cimientos/texto/comun/fecha.ts';
import { type BaseDeCalidad, loQueSeConfirma } from '../../comun/base.ts';
import { contarMatriz } from '../../comun/matriz.ts';
import type { FirmQuality } from '../../comun/puente.ts';
import type { CapacitacionDelTutor, Objetivo, ValorDeRiesgo } from '../../comun/registros.ts';

/** Quien responde por la calidad, o una socia que no. */
export type ComoQuien = 'titular' | 'socia';

export const LAURA = { id: 'titular', nombre: 'Laura Medina' };
export const ANA = { id: 'p1', nombre: 'Ana Solís' };
export const JULIAN = { id: 'p2', nombre: 'Julián Ortega' };
export const LUIS = { id: 'p3', nombre: 'Luis Mora' };
const GENTE = [LAURA, ANA, JULIAN, LUIS];

export const AUDITORIAS = [
  { huella: 'h1', nombre: 'Distribuidora Ejemplo' },
  { huella: 'h2', nombre: 'Comercial Muestra' },
  { huella: 'h3', nombre: 'Servicios Modelo' },
] as const;

type Hace = (dias: number) => string;

const PASAN: readonly ValorDeRiesgo[] = ['alto', 'medio', 'bajo'];

/** Lo que hace el despacho con lo que la aplicación no cubre. */
const RESPUESTA =
  'Dos socios lo ven juntos antes de aceptar, y lo que averiguaron se queda en el legajo.';

/** Valorados en su orden, menos unos cuantos que faltan. */
function matrizAMedias({ componentes }: BaseDeCalidad, hace: Hace): Objetivo[] {
  const falta = (objetivo: string, n: number) =>
    objetivo === 'informacion' || (objetivo === 'aceptacion' && n === 2);
  return componentes.map(objetivo => ({
    ...objetivo,
    riesgos: objetivo.riesgos.map((riesgo, n) => {
      const valor = falta(objetivo.id, n) ? null : PASAN[n % PASAN.length]!;
      const pide = valor !== null && valor !== 'bajo' && riesgo.varemo.length === 0;
      return {
        ...riesgo,
        propio: false,
        valor,
        respuesta: pide ? RESPUESTA : null,
        ...(valor && { quien: LAURA.nombre, fecha: hace(20) }),
      };
    }),
  }));
}

const inspecciones = (anio: number, hace: Hace, deSocia: boolean): FirmQuality['inspecciones'] => {
  const porHacer = {
    ejercicio: String(anio - 1),
    auditoria: null,
    sorteo: `${hace(30)}T16:00:00Z`,
    concluida: null,
    respuestas: null,
    hallazgos: null,
    conclusion: null,
  };
  return [
    {
      ...porHacer,
      id: 'i1',
      empresa: 'h1',
      cerrado: hace(160),
      candidatas: 4,
      socio: JULIAN.nombre,
      asignada: `${hace(28)}T17:30:00Z`,
      inspector: ANA.nombre,
      mia: deSocia,
    },
    {
      ...porHacer,
      id: 'i2',
      empresa: 'h2',
      cerrado: hace(140),
      candidatas: 1,
      socio: ANA.nombre,
      asignada: null,
      inspector: null,
      mia: false,
      elegibles: [
        { ...LAURA, por_que: [] },
        { ...ANA, por_que: ['la firmó'] },
        { ...JULIAN, por_que: [] },
        { ...LUIS, por_que: ['la llevó en su compu', 'está en un equipo que la tiene'] },
      ],
    },
  ];
};

const deficiencias = (hace: Hace): FirmQuality['deficiencias'] => [
  {
    id: 'd1',
    origen: 'inspeccion_externa',
    inspeccion: null,
    estado: 'en_curso',
    texto: 'En dos auditorías se aprobó la planeación cuando ya había pruebas hechas.',
    fecha: hace(75),
    quien: LAURA.nombre,
    causa: {
      texto: 'La planeación se aprobaba en una junta mensual, y las pruebas no la esperaban.',
      por_que_aqui: 'Son las dos que empezaron en diciembre, cuando esa junta no se hizo.',
      grave: true,
      generalizada: false,
      fecha: hace(70),
      quien: LAURA.nombre,
    },
    acciones: [
      {
        texto:
          'El socio aprueba cada planeación en la semana en que se termina, sin esperar junta.',
        responsable: JULIAN.nombre,
        para: hace(-30),
        fecha: hace(68),
      },
    ],
    pruebas: [],
  },
];

const consultas = (hace: Hace): FirmQuality['consultas'] => [
  {
    id: 'c1',
    fecha: hace(45),
    quien: JULIAN.nombre,
    tema: 'Si un arrendamiento con opción de compra se reconoce como una compra a plazos.',
    a_quien: 'la comisión de normas del colegio',
    conclusion: 'Sí, cuando es casi seguro que la opción se va a usar.',
    implementacion: 'Se revisaron los contratos parecidos y se ajustó el papel de arrendamientos.',
  },
];

const PARRAFOS = [
  'Gobierno y liderazgo: el responsable final aceptó su papel; falta quien acepte el del seguimiento.',
  'Ética e independencia: 2 de 4 personas confirmaron su independencia, y hay una amenaza por decidir.',
  'Aceptación y continuación: falta valorar un riesgo.',
  'Realización de las auditorías: se hizo una consulta y quedó escrito cómo se puso en práctica.',
  'Recursos: todo el equipo tiene sus horas de capacitación del año.',
  'Información y comunicación: sus riesgos todavía no se valoran.',
  'Inspecciones: hay una por concluir y una por asignar.',
  'Deficiencias: hay una abierta, grave y no generalizada, con su acción en curso.',
] as const;

const capacitacion = (hace: Hace): CapacitacionDelTutor => ({
  total: 16,
  personas: [
    { ...ANA, acerto: 7, fallo: 2, salto: 1, ultima: `${hace(1)}T18:20:00Z` },
    { ...LUIS, acerto: 4, fallo: 2, salto: 0, ultima: `${hace(3)}T16:05:00Z` },
  ],
  recientes: [
    {
      fecha: `${hace(1)}T18:20:00Z`,
      nombre: ANA.nombre,
      tipo: 'probo',
      resultado: 'acerto',
      instructivo: '700 CUENTAS POR COBRAR - CONFIRMACIONES',
    },
    {
      fecha: `${hace(1)}T18:02:00Z`,
      nombre: ANA.nombre,
      tipo: 'norma',
      resultado: 'fallo',
      instructivo: '600 EFECTIVO - CONCILIACIONES BANCARIAS',
    },
    {
      fecha: `${hace(3)}T16:05:00Z`,
      nombre: LUIS.nombre,
      tipo: 'probo',
      resultado: 'acerto',
      instructivo: '800 INVENTARIOS - TOMA FÍSICA',
    },
    {
      fecha: `${hace(4)}T15:40:00Z`,
      nombre: ANA.nombre,
      tipo: 'norma',
      resultado: 'salto',
      instructivo: '1200 PROVEEDORES - PAGOS POSTERIORES',
    },
  ],
});

export function ejemplo(
  base: BaseDeCalidad,
  hoy: Date,
  como: ComoQuien,
  conTutor: boolean,
): FirmQuality {
  const hace = (dias: number) => hoyIso(new Date(hoy.getTime() - dias * 86_400_000));
  const deSocia = como === 'socia';
  const yo = deSocia ? ANA : LAURA;
  const anio = String(hoy.getFullYear());
  const componentes = matrizAMedias(base, hace);
  const confirmaron: Readonly<Record<string, string>> = {
    [yo.id]: `${hace(12)}T15:00:00Z`,
    [JULIAN.id]: `${hace(25)}T19:10:00Z`,
  };
  return {
    anio,
    yo: yo.id,
    ciclo: 3,
    matriz: {
      componentes,
      ...contarMatriz(componentes),
      huella: 'matriz-de-ejemplo',
      estado: 'sin_aprobar',
      porque: [],
      aprobaciones: [],
      valores: base.valores,
    },
    inspecciones: inspecciones(Number(anio), hace, deSocia),
    por_sortear: [],
    preguntas: base.inspeccion.preguntas,
    deficiencias: deficiencias(hace),
    consultas: consultas(hace),
    independencia: {
      anio,
      texto: loQueSeConfirma(base, anio),
      mia: confirmaron[yo.id]!,
      personas: GENTE.map(una => ({
        ...una,
        fecha: confirmaron[una.id] ?? null,
        yo: una === yo,
      })),
    },
    amenazas: [
      {
        id: 'a1',
        clase: 'amenaza',
        categoria: 'familiaridad',
        empresa: 'h3',
        texto: 'La contadora de la empresa trabajó cinco años en nuestro despacho.',
        fecha: hace(9),
        quien: ANA.nombre,
        decision: null,
        decidio: null,
      },
    ],
    amenazas_de_otros: 0,
    evaluaciones: [],
    borrador: { parrafos: PARRAFOS, propuesta: 'b' },
    conclusiones: base.conclusiones,
    gente: GENTE,
    ...(conTutor && !deSocia && { capacitacion: capacitacion(hace) }),
    puede: {
      matriz: !deSocia,
      seguimiento: !deSocia,
      independencia: !deSocia,
      evaluacion: !deSocia,
      anotar: true,
      capacitacion: !deSocia,
    },
  };
}
