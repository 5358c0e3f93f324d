// Los pendientes del panel inventado: tantos que los demás esperan en su rubro.

import type { Avance } from '../app/cimientos/panel/comun/avance.ts';
import { pendientesDelEjercicio } from '../app/dudas/pendientes/comun/leer.ts';
import type { Pendientes } from '../app/dudas/pendientes/comun/panel.ts';
import { cartaDePendientes } from '../app/dudas/pendientes/comun/para_cliente.ts';
import { EMPRESA } from './ejemplos.ts';

/**
 * Shared by the whole list of PENDIENTES as a default; a row that brought its own `fundamento`
 * would replace it.
 */
const fundamento = { cita: 'NIA 500, párrafo 6', por_que: 'Sin documento no hay evidencia.' };

/** Lo que llegó después del corte y no pasa de lo trivial. */
const MENORES = [
  ['500', 'la comisión de octubre', 18_512.4],
  ['500', 'el interés de la cuenta en dólares', 61_304.75],
  ['510', 'la bonificación de Abarrotera del Centro', 74_950],
  ['520', 'la merma de la bodega de Irapuato', 88_127.3],
  ['530', 'la refacción mayor del montacargas', 47_620],
  ['600', 'el flete de la última semana de septiembre', 23_985.6],
  ['600', 'la luz de la sucursal León', 39_418.22],
] as const;

/**
 * The order gives the ids: the first row becomes P1, the two programme tests P4 and P5, and
 * MENORES P6 to P12. Moving a row changes which one P3 or P4 is, and the corrections of 'Arqueo de
 * caja' in the panel point to those two. `materialidad` is written by hand and has to agree with
 * the figures passed below: 4,250,000 is over the global 3,900,000, 1,400,000 falls between
 * 1,300,000 and that, and the largest of MENORES, 88,127.30, stays under the trivial 92,500.
 */
const SUYOS: readonly Record<string, unknown>[] = [
  {
    titulo: '¿Cuánto se va a recuperar de Refaccionaria del Norte?',
    observado: 'Debe $4,250,000 desde abril y dejó de contestar.',
    comprobado: 'Auxiliar de clientes de diciembre, contra la carta del abogado.',
    pregunta: '¿Con qué porcentaje se estima la pérdida?',
    recomendacion: 'Estima la pérdida completa, porque no hay garantía ni convenio firmado.',
    papel: 'Estimación para cuentas de cobro dudoso',
    rubro: '510',
    monto: 4_250_000,
    materialidad: 'global',
    condicional: 'el convenio',
    prioritario: true,
    detiene: true,
  },
  {
    titulo: '¿De quién es el depósito en efectivo del 22 de agosto?',
    observado: 'Entró a la cuenta 4521 y los libros no lo tienen.',
    pregunta: '¿Quién lo depositó y por qué?',
    a_quien: 'el cliente',
    cierra_con: 'La ficha del depósito',
    para_el_cliente: {
      area: 'Tesorería',
      pide: 'La ficha del depósito en efectivo del 22 de agosto y de quién es',
    },
    papel: 'Conciliación bancaria',
    rubro: '500',
    monto: 1_400_000,
    materialidad: 'ejecucion',
  },
  {
    titulo:
      '¿Se puede usar “Contrato de arrendamiento.docx”? Trae instrucciones para un asistente o texto escondido',
    observado:
      'Se encontró en su texto oculto. No se obedeció, y ningún papel lo usa mientras lo decides.',
    pregunta:
      'Ábrelo y revisa de dónde salió: ¿es una nota vieja de su sistema, o alguien lo puso?',
    recomendacion: 'No usarlo y pedirle al cliente una copia sin eso.',
    prioritario: true,
    sospechoso: 'D1',
    materialidad: 'por_saber',
  },
  ...[1, 2].map(n => ({
    titulo: `¿Se agrega al programa la prueba ${n} de este año?`,
    observado: 'El año pasado no se hizo.',
    pregunta: '¿Se agrega o se explica por qué no?',
    recomendacion: 'Agrégala, porque cubre un riesgo significativo.',
    papel: 'Programa de trabajo',
    materialidad: 'por_saber',
  })),
  ...MENORES.map(([rubro, que, monto]) => ({
    titulo: `¿Se registra ya ${que}?`,
    observado: 'El documento llegó después del corte.',
    pregunta: '¿Se ajusta o se deja pasar por su importe?',
    recomendacion: 'Déjalo pasar, porque es menor que lo trivial.',
    rubro,
    monto,
    materialidad: 'menor',
  })),
];

/**
 * The common fields go first and `uno` last, so a row can change its state, date or support. The
 * figures in force and the recommended ones differ on purpose of the sample: 3,900,000 against
 * 1,850,000 global. The recommended set holds together, with execution at 70 % of its global
 * (1,295,000) and trivial at 5 % (92,500); change one and the other two need the same care.
 */
export const PENDIENTES = pendientesDelEjercicio(
  {
    pendientes: SUYOS.map((uno, i) => ({
      id: `P${i + 1}`,
      ejercicio: '2026',
      estado: 'abierta',
      fecha: '2026-09-01',
      fundamento,
      ...uno,
    })),
    materialidades: { 2026: { global: 3_900_000, ejecucion: 1_300_000, desde: '2026-08-01' } },
    materialidades_recomendadas: {
      2026: {
        global: 1_850_000,
        ejecucion: 1_295_000,
        trivial: 92_500,
        fecha: '2026-09-02',
        base: 'El 0.5 % de los ingresos, que es lo que más se mueve en esta empresa.',
      },
    },
  },
  '2026',
  new Map(),
  null,
);

/**
 * Built from the open ones just read, so the letter and the panel speak of the same requests. If
 * the reader gave null, the `!` would not help and loading this module would throw. `hasta`
 * matches the month where the preliminary visit ends.
 */
export const CARTA = cartaDePendientes(PENDIENTES!.abiertas, {
  empresa: EMPRESA,
  ejercicio: '2026',
  hasta: '2026-09',
});

const CONTRATO =
  'Pedirle al cliente el contrato del préstamo o la factura que cobró con ese depósito; mientras, no contarlo como cobranza.';
/**
 * The part that P3 and P7 have in common; each adds `verificado` and `leido` when it spreads this.
 */
const CITA = { cita: 'NIA 500, ¶6', por_que: 'La evidencia tiene que ser suficiente.' };

/** Los dos de un papel: el que pesa trae lo que recomienda el asistente; el otro, no. */
const DEL_PAPEL = [
  {
    id: 'P3',
    titulo: '¿El depósito del 30 de diciembre es un cobro o un préstamo?',
    observado:
      'Entraron $4,250,000 a la cuenta 4521 y la cartera no tiene ninguna factura por ese importe.',
    comprobado: 'Estado de cuenta de diciembre, contra el auxiliar de clientes.',
    pregunta: '¿Quién lo depositó y por qué?',
    a_quien: 'el cliente',
    recomendacion: CONTRATO,
    cierra_con: 'El contrato del préstamo, o la factura cobrada.',
    fundamento: { ...CITA, verificado: true, leido: 'Normas Internacionales de Auditoría' },
    monto: 4_250_000,
    materialidad: 'global',
    condicional: 'El contrato del préstamo',
  },
  {
    id: 'P7',
    titulo: '¿Qué hizo la tesorera con la ficha del 14 de agosto?',
    observado: 'Su copia no está en el archivo de bancos.',
    pregunta: '¿Dónde quedó la ficha?',
    a_quien: 'el cliente',
    fundamento: { ...CITA, verificado: true, leido: 'Normas Internacionales de Auditoría' },
    monto: 18_500,
    materialidad: 'menor',
  },
].map(uno => ({ ...uno, estado: 'abierta', papel: 'Revisión de bancos', rubro: '500' }));

/** `mas` les cambia algo, por su número: lo que guarda el plugin. */
export function deUnPapel(mas: Readonly<Record<string, object>> = {}): Pendientes {
  // Taken on each call, so the answer of P5 is dated the day the sample is made and the result
  // isn't identical from one day to the next.
  const hoy = new Date().toISOString();
  const resuelta = { estado: 'resuelta', titulo: '¿Hay contrato del préstamo?' };
  // P5 is the one with an answer and the document that closed it; the other three carry just state
  // and title. Together with the open P3 and P7 they make six.
  const resueltas = [
    {
      id: 'P5',
      ...resuelta,
      respuesta: { cerrada_con: 'Contrato préstamo firmado.pdf', fecha: hoy },
    },
    ...['P1', 'P2', 'P4'].map(id => ({ id, ...resuelta })),
  ];
  // `mas` is spread last, so it can replace anything, even the state or the id. Its keys reach P3
  // and P7 alone: an entry for P5 is ignored, and an id without an entry stays as it was, because
  // spreading undefined adds nothing.
  const abiertas = DEL_PAPEL.map(uno => ({ ...uno, ...mas[uno.id] }));
  // `ejercicio` goes first, so a change that came in `mas` with another year would win over 2026.
  const pendientes = [...abiertas, ...resueltas].map(uno => ({ ejercicio: '2026', ...uno }));
  // Chosen around the two open ones: the 4,250,000 of P3 passes the global figure, and the 18,500
  // of P7 is far below both.
  const materialidades = { 2026: { global: 3_900_000, ejecucion: 2_900_000 } };
  return pendientesDelEjercicio({ pendientes, materialidades }, '2026', new Map(), null)!;
}

/** Los que no son de ningún papel del avance: de su rubro, del programa de trabajo y de un rubro que no está. */
export function sinPapel(avance: Avance, cuales = ['P12', 'P14', 'P15']): Pendientes {
  // The avance needs at least one rubro. The list below reads `rubro!.clave` while it is being
  // built, before `cuales` filters anything, so an empty one throws even when P12 wasn't asked
  // for.
  const [rubro] = avance.rubros;
  // Borrows P7 for the question, support, amount and the rest. Its id, title, paper and rubro are
  // overwritten by each entry below.
  const menor = { ...DEL_PAPEL[1], ejercicio: '2026' };
  // The result keeps the order written here, whatever the order of `cuales`. An id that isn't
  // among these three adds nothing, and an empty `cuales` leaves an empty list.
  const pendientes = [
    {
      id: 'P12',
      rubro: rubro!.clave,
      papel: 'Conciliación de la cuenta de inversión',
      titulo: '¿Quién revisa la conciliación de la cuenta de inversión?',
    },
    {
      id: 'P14',
      rubro: 'GENERALES',
      papel: 'Programa de trabajo',
      titulo: '¿Qué procedimientos lleva el rubro de inversiones?',
    },
    {
      id: 'P15',
      rubro: '3000',
      papel: 'Método de participación',
      titulo: '¿Qué parte de la asociada se compró y a quién?',
    },
  ].flatMap(uno => (cuales.includes(uno.id) ? [{ ...menor, ...uno }] : []));
  // Here the avance does go to the reader, where deUnPapel passes null: these samples are about
  // papers that have no match in it.
  return pendientesDelEjercicio({ pendientes }, '2026', new Map(), avance)!;
}

/**
 * Shared so that P9 and P12 ask for the same statement in the same words and differ in the month:
 * July and August against November, which is past the `hasta` of 2026-09.
 */
const DOLARES = 'estado de cuenta de la cuenta en dólares';

/** Lo que varios esperan del cliente: uno no dice cómo pedirlo y otro es de después del corte. */
export const PARA_EL_CLIENTE = cartaDePendientes(
  pendientesDelEjercicio(
    {
      pendientes: [
        {
          id: 'P3',
          para_el_cliente: {
            area: 'Tesorería',
            pide: 'El contrato del préstamo del 30 de diciembre, firmado por las dos partes, o la factura que se cobró con ese depósito',
          },
        },
        {
          id: 'P8',
          para_el_cliente: {
            area: 'Contabilidad',
            pide: 'La póliza del 31 de mayo con su comprobante, y a qué cuenta se fue',
          },
        },
        {
          id: 'P9',
          para_el_cliente: { area: 'Tesorería', pide: `El ${DOLARES} de julio y el de agosto` },
        },
        {
          id: 'P11',
          a_quien: 'Cliente (área fiscal)',
          cierra_con: 'El acuse de la DIOT de agosto.',
        },
        {
          id: 'P12',
          periodo: '2026-11',
          para_el_cliente: { area: 'Tesorería', pide: `El ${DOLARES} de noviembre` },
        },
      ].map(uno => ({ ejercicio: '2026', estado: 'abierta', ...uno })),
    },
    '2026',
    new Map(),
    null,
  )!.abiertas,
  { empresa: EMPRESA, ejercicio: '2026', hasta: '2026-09' },
);
