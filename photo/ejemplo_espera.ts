// Una auditoría a la mitad donde de todo espera a la persona: lo que terminó, lo que pregunta el asistente, lo que
// falta del cliente, lo que no se sabe hacer, lo que va en la visita final y una carta de encargo sin firmar.
import { paraVer as delCalendario } from '../app/agenda/fechas/comun/ver.ts';
import { mientrasNoEstabas } from '../app/agenda/mientras/comun/partes.ts';
import { paraVer as deLasVisitas } from '../app/agenda/visitas/comun/ver.ts';
import type { Corrida, Papel, Rubro } from '../app/cimientos/panel/comun/avance.ts';
import type { VisorRecord } from '../app/cimientos/panel/comun/registro.ts';
import { leerVisitas } from '../app/cimientos/panel/comun/visitas.ts';
import { tarjetaDe } from '../app/dudas/tarjetas/principal/leer.ts';
import { vistaTablero } from '../app/fila/tablero/comun/vista.ts';
import { paraElRenglon } from '../app/fila/turnos/comun/memoria/espera.ts';
import { ejemplo as deLaCobertura } from '../app/firma/cobertura/comun/ejemplo.ts';
import { verCobertura } from '../app/firma/cobertura/comun/ver.ts';
import { CALENDARIO } from './ejemplo_fechas.ts';
import { TABLERO } from './ejemplo_tablero.ts';

const HORA = 3_600_000;
/**
 * Read once when the module loads, so every time below is measured from the same instant and the
 * intervals between them stay exact.
 */
const AHORA = Date.now();
/**
 * Takes fractions as well: `haceHoras(1 / 3)` is twenty minutes ago, the age of question Q93.
 */
const haceHoras = (horas: number) => new Date(AHORA - horas * HORA).toISOString();

/**
 * Each `clave` is what the first column of PAPELES refers to; a paper with a key that is not here
 * would have no area to belong to.
 */
const RUBROS: Rubro[] = [
  { clave: '500', nombre: 'Efectivo en caja y bancos' },
  { clave: '1500', nombre: 'Cuentas por cobrar' },
  { clave: '2000', nombre: 'Proveedores' },
  { clave: '8000', nombre: 'Ingresos' },
  { clave: '10000', nombre: 'Revisión fiscal' },
];

/**
 * One object for the three papers that wait on the same balances. The `map` below copies its
 * `nota` into each paper, so they share the wording but not the object.
 */
const BALANZAS = { nota: 'Faltan las balanzas de enero a septiembre.' };
/**
 * VISITAS assigns this paper to the final visit by area and name, so both places take the name
 * from here; if they were written apart, a small difference would break the match.
 */
const DE_LA_FINAL = 'Confirmación de saldos de clientes';
/**
 * Short tuples turned into objects by the `map`. The fourth element is optional, and spreading
 * undefined adds nothing, so a paper without extras keeps just area, name and state. `satisfies`
 * checks every state against the type without loosening the literals. The `corrida` ids are the
 * ones used in EN_FILA and NUEVE_HORAS, for example `q1-arqueo`, so renaming one means renaming it
 * there as well.
 */
const PAPELES: Papel[] = (
  [
    ['500', 'Revisión de bancos', 'listo', { corrida: 'foto-bancos' }],
    ['500', 'Arqueo de caja', 'por_calificar', { corrida: 'q1-arqueo' }],
    ['500', 'Conciliaciones bancarias', 'en_fila', { corrida: 'q1-conciliaciones' }],
    ['500', 'Arqueo de fondo fijo', 'pendiente'],
    ['1500', 'Antigüedad de saldos', 'espera', BALANZAS],
    ['1500', 'Cobranza posterior', 'espera', BALANZAS],
    ['1500', DE_LA_FINAL, 'pendiente'],
    ['1500', 'Estimación de cuentas incobrables', 'por_calificar', { corrida: 'q1-estimacion' }],
    [
      ...(['1500', 'Confirmaciones de clientes', 'por_instruir'] as const),
      { nota: 'Su plantilla trae una hoja que el instructivo no cubre.' },
    ],
    ['2000', 'Antigüedad de saldos de proveedores', 'espera', BALANZAS],
    ['2000', 'Confirmaciones de proveedores', 'por_instruir'],
    ['2000', 'Pasivos no registrados', 'pendiente'],
    ['8000', 'Pruebas de ingresos', 'pendiente'],
    ['10000', 'Saldos en dólares para el ajuste anual', 'listo', { corrida: 'foto-dolares' }],
    ['10000', 'Conciliación contable y fiscal', 'por_instruir'],
  ] satisfies [string, string, Papel['estado'], Partial<Papel>?][]
).map(([rubro, nombre, estado, mas]) => ({ rubro, nombre, estado, ...mas }));

/**
 * Forty-two minutes before AHORA, used for both `inicio` and `en_fila_desde`: this run has done
 * nothing but wait since it was created.
 */
const DESDE_LA_FILA = new Date(AHORA - 42 * 60_000).toISOString();
/**
 * Its id, area and paper name match the `en_fila` paper in PAPELES, which points here through
 * `corrida`.
 */
const EN_FILA: Corrida = {
  id: 'q1-conciliaciones',
  rubro: '500',
  papel: 'Conciliaciones bancarias',
  ejercicio: '2026',
  estado: 'en_fila',
  inicio: DESDE_LA_FILA,
  en_fila_desde: DESDE_LA_FILA,
  espera: 'esperando memoria libre: hay mucho abierto en esta compu',
  espera_tipo: 'memoria',
};

/**
 * Starts from TABLERO, replaces `consumo` and `despacho`, and adds one paper after the existing
 * ones, leaving TABLERO itself unchanged. The two papers named here get their times from different
 * places: Pruebas de ingresos from the `despacho` entry, with 31.4 minutes over 2 runs, and
 * Pasivos no registrados from its own `tiempos`, with 8.4 minutes over 3.
 */
const TABLERO_MEDIDO = vistaTablero(
  {
    ...TABLERO,
    consumo: { medium: { semanal: { pct: 0.5, corridas: 3 } } },
    despacho: [
      {
        rubro: '8000',
        papel: 'Pruebas de ingresos',
        auditorias: 2,
        tiempos: { max: { minutos: 31.4, corridas: 2 } },
        gasto: { max: { semanal: { pct: 1.25, corridas: 2 }, cinco: { pct: 3.5 } } },
      },
    ],
    papeles: [
      ...TABLERO.papeles,
      {
        rubro: '2000',
        papel: 'Pasivos no registrados',
        estado: 'firme',
        razon: '',
        tiempos: { medium: { minutos: 8.4, corridas: 3 } },
        hoy: { esfuerzo: 'medium', motivo_esfuerzo: 'probado', juez: null, cada: 10 },
        corridas: [],
      },
    ],
  },
  null,
  null,
);

/**
 * The months of the two visits meet without overlapping: the first ends in 2026-09 and the second
 * starts in 2026-10. TE_ESPERA uses this object twice, as it stands inside `avance` and through
 * `leerVisitas` for `visitas`, so one edit reaches both.
 */
const VISITAS = {
  decidida: {
    preliminar: { desde: '2026-01', hasta: '2026-09', corte: '2026-09-30', fecha: '2026-10-19' },
    final: { desde: '2026-10', hasta: '2026-12', cierre: '2026-12-31', fecha: '2027-02-20' },
    papeles: [{ rubro: '1500', papel: DE_LA_FINAL, visita: 'final' }],
  },
  abierta: 'preliminar',
};

/**
 * The signed letter from CALENDARIO turned into an overdue one: `clave`, `titulo` and `fundamento`
 * survive, and the fields below replace the signed state. TE_ESPERA filters the original out by
 * its key before using this one, or the letter would appear twice. `cuando` is fixed text, so it
 * has to be edited along with `fecha`.
 */
const SIN_FIRMAR = {
  ...CALENDARIO.find(({ clave }) => clave === 'carta')!,
  estado: 'vencida',
  fecha: '2026-10-17',
  cuando: 'hace 12 días',
  aviso: true,
  texto: 'Sin firmar todavía: era para el 17 de octubre de 2026.',
};

/** El papel que revisa cada cuenta importante en esta auditoría; el de ventas está por hacerse. */
const DE_LA_CUENTA: Readonly<Record<string, readonly [rubro: string, papel: string]>> = {
  '1105 Bancos': ['500', 'Revisión de bancos'],
  '1201 Clientes': ['1500', 'Antigüedad de saldos'],
  '4100 Ventas': ['8000', 'Pruebas de ingresos'],
};
const cobertura = deLaCobertura();
/**
 * Moves each account of the coverage example onto a paper of this audit, building new objects
 * rather than editing the example.
 */
const cuentas = cobertura.cuentas.map(una => {
  // Every account in the example needs its entry in DE_LA_CUENTA; one without it would stop the
  // module from loading, because undefined cannot be destructured.
  const [rubro, papel] = DE_LA_CUENTA[una.cuenta]!;
  const [suyo] = una.papeles;
  // Sales is the account whose paper is still to be done, so it gets its own text; the others keep
  // the wording of their first paper. The `replace` further down cuts from ` Falta que lo apruebe`
  // to the end of that line and leaves texts without it as they were.
  const texto = rubro === '8000' ? 'falta hacerlo' : suyo!.texto;
  return {
    ...una,
    rubro,
    papeles: [{ papel, texto }],
    texto: una.texto.replace(/ Falta que lo apruebe.*/, ''),
  };
});

/** Lo que cambia del panel de ejemplo. */
export const TE_ESPERA = {
  avance: { rubros: RUBROS, papeles: PAPELES, preparacion: { estado: 'lista' }, visitas: VISITAS },
  corridas: [EN_FILA],
  tablero: TABLERO_MEDIDO,
  fechas: delCalendario({
    calendario: [SIN_FIRMAR, ...CALENDARIO.filter(({ clave }) => clave !== 'carta')],
    avisos: [SIN_FIRMAR],
    legajo: {},
  }),
  cobertura: verCobertura({ cobertura: { ...cobertura, cuentas } }),
  visitas: deLasVisitas(leerVisitas(VISITAS)),
  preguntas: [
    tarjetaDe({
      id: 'Q93',
      tipo: 'si_no',
      estado: 'abierta',
      t: haceHoras(1 / 3),
      titulo: 'Confirmaciones de saldos',
      pregunta: '¿Mando confirmación a los diez clientes más grandes?',
      recomendacion: 'Sí: cubren el 80 % del saldo de clientes.',
      evidencia:
        'La antigüedad de saldos de septiembre: los diez más grandes suman $8.2 de $10.3 millones.',
      fundamento: 'NIA 505, párrafo 7: el auditor mantiene el control de las solicitudes.',
    }),
  ],
  memoriaFila: paraElRenglon([
    { nombre: 'Google Chrome', bytes: 0, tamano: '2.1 GB' },
    { nombre: 'Microsoft Excel', bytes: 0, tamano: '1.2 GB' },
  ]),
  // Sin saber qué se pidió, nada se le pide solo al asistente.
  calificarPedidas: undefined,
  // Lo demás que también esperaría a la persona.
  pendientes: null,
  correcciones: null,
  equipo: null,
  pedidoAlCliente: null,
  calidad: null,
  pedirEquipo: null,
} satisfies Partial<VisorRecord>;

/**
 * `estado` defaults to a finished run; q1-fallo passes `error` instead. `horas` counts back from
 * AHORA, and the calls below use 7, 5, 3 and 4, all inside the nine-hour absence.
 */
const termino = (id: string, papel: string, rubro: string, horas: number, estado = 'terminada') =>
  ({ id, papel, rubro, estado, ejercicio: '2026', fin: haceHoras(horas) }) satisfies Corrida;

/**
 * Both weekly readings carry this same renewal time, so 34 and 46 belong to one week and their
 * difference, 12 points, is what was spent during the absence.
 */
const SE_RENUEVA = AHORA + 72 * HORA;

/** Lo que pasó en esa auditoría en nueve horas. */
export const NUEVE_HORAS = mientrasNoEstabas({
  ausencia: {
    desde: AHORA - 9 * HORA,
    hasta: AHORA,
    semana: { pct: 34, hasta: SE_RENUEVA },
  },
  horas: 9,
  corridas: [
    termino('foto-bancos', 'Revisión de bancos', '500', 7),
    termino('q1-arqueo', 'Arqueo de caja', '500', 5),
    termino('q1-estimacion', 'Estimación de cuentas incobrables', '1500', 3),
    termino('q1-fallo', 'Pasivos no registrados', '2000', 4, 'error'),
  ],
  papeles: PAPELES,
  semana: { pct: 46, hasta: SE_RENUEVA },
});
