// El panel de una empresa inventada, a media auditoría: con nombres largos y de todos los estados.

import { paraVer } from '../app/agenda/visitas/comun/ver.ts';
import type {
  Corrida,
  EstadoDePapel,
  Papel,
  Preparacion,
  Rubro,
} from '../app/cimientos/panel/comun/avance.ts';
import type { VisorRecord } from '../app/cimientos/panel/comun/registro.ts';
import { leerVisitas } from '../app/cimientos/panel/comun/visitas.ts';
import { tarjetaDe } from '../app/dudas/tarjetas/principal/leer.ts';
import { DEL_CLIENTE } from './ejemplo_cliente.ts';
import { FIRMA } from './ejemplo_firma.ts';
import { CARTA, PENDIENTES } from './ejemplo_pendientes.ts';
import { DEL_DESPACHO, senaDe } from './ejemplos.ts';

/**
 * These four states have a second job: SIN_CORRER leaves papers in them as they are and turns the
 * rest into P. Adding a state to the group means touching that list as well.
 */
const R = 'revisado';
const L = 'listo';
const P = 'pendiente';
const E = 'espera';

/**
 * Each entry pairs a rubro with its papers, and each paper is name, state and an optional note.
 * The name works as a key: CON_MAS looks its extras up by the exact text, and VISITAS names one
 * paper the same way, so rewording a title here drops its corrections or its visit with no error.
 * The place within the rubro counts too, because it ends up in the paper's `corrida`. The states
 * of the papers also decide what appears in `corridas` and in `calificarPedidas`.
 */
const PAPELES: readonly [Rubro, readonly (readonly [string, EstadoDePapel, string?])[]][] = [
  [
    { clave: '100', nombre: 'Planeación' },
    [
      ['Conocimiento del cliente y de su entorno', R],
      ['Materialidad', R],
      ['Evaluación de riesgos', R],
      ['Programa de trabajo', R],
      ['Memorándum de planeación', L],
    ],
  ],
  [
    { clave: '500', nombre: 'Efectivo y equivalentes' },
    [
      ['Cédula sumaria de bancos', R],
      ['Conciliación bancaria', L],
      [
        'Arqueo de caja',
        'por_corregir',
        'El fondo de la sucursal León no suma lo que dice su recibo.',
      ],
      [
        'Confirmaciones de bancos',
        E,
        'Falta la confirmación de BBVA, cuenta terminación 4521; se pidió el 12 de enero.',
      ],
    ],
  ],
  [
    { clave: '510', nombre: 'Cuentas por cobrar a clientes' },
    [
      ['Cédula sumaria de clientes', R],
      ['Antigüedad de saldos', 'por_calificar'],
      ['Estimación para cuentas de cobro dudoso', 'elaborando'],
      ['Cobros posteriores al cierre', P],
      ['Confirmaciones de clientes', E, 'Faltan las direcciones de 6 clientes del norte.'],
    ],
  ],
  [
    { clave: '520', nombre: 'Inventarios y costo de ventas' },
    [
      ['Toma física de inventarios', R],
      ['Valuación a costo promedio', 'en_fila'],
      ['Corte de entradas y salidas', 'en_fila'],
      ['Inventario de lento movimiento', P],
      ['Costo de ventas', P],
    ],
  ],
  [
    { clave: '530', nombre: 'Propiedades, planta y equipo, y su depreciación' },
    [
      ['Cédula sumaria de activo fijo', L],
      ['Altas y bajas del ejercicio', 'calificando'],
      ['Recálculo de la depreciación', L],
      [
        'Propiedad y gravámenes de los inmuebles de Guanajuato y Querétaro',
        E,
        'Falta el certificado de libertad de gravamen.',
      ],
    ],
  ],
  [
    { clave: '600', nombre: 'Proveedores y pasivos' },
    [
      ['Cédula sumaria de proveedores', R],
      ['Pasivos no registrados', 'por_instruir', 'Varemo no tiene el instructivo de tu despacho.'],
      ['Proveedores del extranjero', P],
    ],
  ],
  [
    { clave: '700', nombre: 'Impuestos' },
    [
      ['Conciliación contable y fiscal', P],
      ['IVA por acreditar', P],
      ['Pagos provisionales', L],
    ],
  ],
  [
    { clave: '800', nombre: 'Ingresos' },
    [
      ['Conciliación de ingresos con CFDI', L],
      ['Corte de ventas', P],
      ['Notas de crédito posteriores', P],
    ],
  ],
];

/** Lo que llegó, lo que se corrige y lo que cambió. */
const CON_MAS: Readonly<Record<string, Partial<Papel>>> = {
  'Arqueo de caja': {
    corregir: [
      {
        n: 1,
        que: 'El total de la sucursal León no suma sus billetes.',
        celdas: 'Arqueo!D14',
        pendientes: ['P3', 'P4'],
      },
      { n: 2, que: 'Falta la fecha del recibo del custodio.', celdas: 'Arqueo!B3' },
    ],
  },
  'Confirmaciones de clientes': {
    cierra: 'Las direcciones',
    parece: {
      archivo: 'Directorio de clientes del norte.xlsx',
      ruta: 'Ventas/Directorio de clientes del norte.xlsx',
      de: 'cliente',
      mas: 0,
      en_copia: true,
    },
  },
  'Conciliación bancaria': {
    corregido: {
      total: 2,
      celdas: [
        { celda: 'BBVA 4521!F18', antes: '18,500.00', ahora: '15,800.00', clase: 'cifra' },
        { celda: 'BBVA 4521!F40', antes: '', ahora: '=SUMA(F18:F39)', clase: 'formula_nueva' },
      ],
      correcciones: [{ n: 1, que: 'Un cheque en tránsito tenía los números volteados.' }],
    },
  },
  'Recálculo de la depreciación': { primera_firma: { quien: 'Laura Campos' } },
};

/**
 * Keeps the order of the table and the very same rubro objects, so the panel lists them as they
 * were written above.
 */
const rubros = PAPELES.map(([rubro]) => rubro);
/**
 * Flattens the table into one list, copying the rubro's key into each paper. `corrida` joins a
 * fixed prefix, the first digit of the key and the index within the rubro: 'IVA por acreditar',
 * second in '700', gets 20261003-101571. A paper without a note gets no `nota` key at all, since
 * spreading undefined adds nothing, and the same goes for a name that CON_MAS lacks. The extras
 * are spread last, so they would win over the state or the note from the table.
 */
const papeles = PAPELES.flatMap(([{ clave }, suyos]) =>
  suyos.map(
    ([nombre, estado, nota], i): Papel => ({
      rubro: clave,
      nombre,
      estado,
      corrida: `20261003-1015${clave.slice(0, 1)}${i}`,
      ...(nota && { nota }),
      ...CON_MAS[nombre],
    }),
  ),
);

/**
 * Derived from the papers so that a run and its paper agree on rubro, name and `corrida`. With the
 * table above it gives three: the estimate of doubtful accounts as 'corriendo', and the two queued
 * inventory papers, which also carry why they wait. 'calificando' is left out, so that paper has
 * no run here. The `corrida!` holds because the map above sets it on each paper.
 */
const corridas: Corrida[] = papeles
  .filter(({ estado }) => ['elaborando', 'en_fila'].includes(estado))
  .map(({ rubro, nombre, estado, corrida }) => ({
    id: corrida!,
    rubro,
    papel: nombre,
    ejercicio: '2026',
    estado: estado === 'en_fila' ? 'en_fila' : 'corriendo',
    ...(estado === 'en_fila' && {
      espera_tipo: 'tope',
      espera: 'arranca en cuanto termine otro papel',
    }),
  }));

/**
 * Goes into PANEL twice: raw inside `avance` and, read through leerVisitas and paraVer, as
 * `visitas`. Keeping one source stops the two from telling different dates. The periods touch
 * without overlapping: the first ends in 2026-09, with its cut on the last day of that month, and
 * the second starts in 2026-10. The paper listed must exist in rubro '800' of the table under that
 * same name.
 */
const VISITAS = {
  decidida: {
    preliminar: { desde: '2026-01', hasta: '2026-09', corte: '2026-09-30', fecha: '2026-10-16' },
    final: { desde: '2026-10', hasta: '2026-12', cierre: '2026-12-31', fecha: '2027-02-20' },
    papeles: [{ rubro: '800', papel: 'Notas de crédito posteriores', visita: 'final' }],
  },
  abierta: 'preliminar',
};

/**
 * The base for other samples, so its shape matters beyond this screen. recienDadaDeAlta takes its
 * keys from here and sets them to null before filling a few, which means a key left out here isn't
 * cleared there either. AVANCE_QUIETO and SIN_CORRER spread `PANEL.avance!`, so `avance` has to
 * stay filled in. DEL_CLIENTE and FIRMA are spread midway: they win over keys written above them
 * and lose to those below. `calificarPedidas` ends up with one run, that of 'Antigüedad de
 * saldos', the one paper in 'por_calificar'.
 */
export const PANEL: VisorRecord = {
  trabajo: senaDe(DEL_DESPACHO[0]!),
  empresa: DEL_DESPACHO[0]!.empresa,
  ejercicio: '2026',
  sinLeer: [],
  falla: null,
  avance: { rubros, papeles, preparacion: { estado: 'lista' }, visitas: VISITAS },
  corridas,
  contraEquipo: null,
  equipo: null,
  memoria: null,
  memoriaFila: null,
  programados: [],
  programa: null,
  programaLibro: true,
  legajo: true,
  visitas: paraVer(leerVisitas(VISITAS)),
  pendientes: PENDIENTES,
  cliente: CARTA,
  ...DEL_CLIENTE,
  correcciones: null,
  ...FIRMA,
  preguntas: [
    tarjetaDe({
      id: 'Q22',
      tipo: 'ficha',
      estado: 'abierta',
      evidencia: 'Actas de 2024 y 2025.',
      duda: 'El acta de este año todavía no está.',
      ficha: { seccion: 1, texto: 'Las asambleas son en abril.' },
    }),
  ],
  ficha: { contestadas: 3, aceptadas: 2, agregadas: 0, revisadas: 0, conElJuez: 1 },
  propuestas: {
    porPasar: [
      {
        archivo: 'MAPA_2026_Bancos.md',
        renglon: 12,
        donde: 'Mapa de Bancos, 2026',
        seccion: '4',
        papeles: 'Conciliación bancaria',
        texto: 'La 1102 es de bancos nacionales; la 1103, de dólares.',
        espera: false,
      },
    ],
    mas: 0,
    enEspera: 1,
  },
  mejoras: [],
  tapados: [],
  ensenado: [],
  aDistancia: [],
  entraron: [
    {
      id: 'Q21',
      ficha: {
        seccion: 5,
        papel: 'Bancos',
        que: null,
        operacion: 'agregar',
        antes: null,
        texto: 'El banco manda dos estados de cuenta cada mes.',
      },
      quien: 'Ana Ruiz',
      t: '2026-09-09T18:00:00Z',
      quitada: null,
      porQuitar: null,
    },
  ],
  ejemplo: null,
  tablero: null,
  pareceDeOtras: null,
  capacidad: null,
  capacidadBoton: null,
  prepGasto: { pct: 15, corridas: 1 },
  rutinaGasto: null,
  confirmaEspera: null,
  copiaInicial: null,
  copiaCliente: null,
  permisos: [],
  // Lo que espera su calificación ya se le pidió al asistente, que está libre.
  calificarPedidas: papeles.flatMap(({ estado, corrida }) =>
    estado === 'por_calificar' && corrida ? [corrida] : [],
  ),
  mientras: null,
  fuera: null,
  perdidas: null,
  deAntes: null,
  lecciones: 0,
  ligas: null,
  prepMedidas: [],
  prepLegajoMb: null,
};

/** El mismo avance, sin nada que la aplicación le pida sola al asistente. */
export const AVANCE_QUIETO = {
  ...PANEL.avance!,
  papeles: papeles.filter(({ estado }) => estado !== 'por_calificar'),
};

/** El mismo panel cuando nada corre ni espera su turno. */
export const SIN_CORRER: Partial<VisorRecord> = {
  corridas: [],
  avance: {
    ...PANEL.avance!,
    papeles: papeles.map(papel =>
      [R, L, P, E].includes(papel.estado) ? papel : { ...papel, estado: P },
    ),
  },
};

/** Recién dada de alta: todavía no tiene papeles, y sólo se prepara. */
export const recienDadaDeAlta = (preparacion: Preparacion): Partial<VisorRecord> => ({
  ...Object.fromEntries(Object.keys(PANEL).map(clave => [clave, null])),
  trabajo: PANEL.trabajo,
  empresa: PANEL.empresa,
  ejercicio: '2026',
  sinLeer: [],
  avance: { rubros: [], papeles: [], preparacion },
});
