// «¿Por qué un papel tarda más que otro?»: lo que gasta cada asistente, cuántos papeles caben y de dónde
// salen esas cifras. Siempre en porcentajes del límite de la persona, nunca en dinero.
import { type PlanId, type PlanSize, planDe } from '../../turnos/comun/plan/planes.ts';
import { type AuditDuration, duracionTexto, SEMANAS_TIPICAS } from './duracion.ts';
import {
  type Consumo,
  caben,
  cuantosCaben,
  type Esfuerzo,
  factores,
  type Gasto,
  gastoDe,
  MODOS,
  medidos,
  type PlanDelTablero,
  REDACTOR,
  REVISOR,
  SEMANAS_DEL_MES,
  sinCinco,
  type Ventana,
} from './gasto.ts';
import { cuantos, porcentaje } from './palabras.ts';

/**
 * Rows are one cell longer than columnas, since the row name has no heading here. Whoever drops a
 * column must drop the matching cell in the rows too.
 */
export interface BoardTable {
  titulo: string;
  columnas: string[];
  /** El nombre del renglón va primero. */
  filas: string[][];
  nota: string;
}

export interface BoardExplanation {
  titulo: string;
  parrafos: readonly string[];
  gasta: BoardTable;
  /** Cuánto de la semana se lleva una ventana de 5 horas completa. */
  ventanas: string | null;
  caben: BoardTable;
  planes: BoardTable;
  /** De dónde salen las cifras. */
  fuente: string;
}

const PARRAFOS = [
  'Si un papel tarda más que otro, no es que la app falle: depende de cómo se hace. Lo nuevo va a fondo: un instructivo nuevo y la primera vez del papel con esta empresa. Lo ya probado va normal, unas tres veces más rápido. Un papel que cubre un riesgo significativo va siempre a fondo, y el que falla trabajando normal regresa a fondo hasta que pase.',
  'Al terminar, al papel lo puede calificar el asistente revisor, que tarda casi lo mismo que el papel. Va con un instructivo nuevo o ampliado, la primera vez con esta empresa, la primera vez que va normal y cuando algo no cuadra. De los demás, uno de cada cinco por sorteo (uno de cada diez en un papel firme). Un instructivo nuevo son tres asistentes: el asistente redactor que lo escribe, la prueba desde cero que lo estrena y el asistente revisor que la califica.',
];
/**
 * The argument is glued straight after a full stop, so it must be empty or begin with a space, as
 * SU_RENGLON does.
 */
const porAhora = (suRenglon: string) =>
  `Por ahora todos van a fondo y con el asistente revisor: con el modelo de Claude de hoy todavía no se mide cómo salen normal.${suRenglon} Ya que se mida, será así:`;
const SU_RENGLON =
  ' De lo que cabe, te toca el renglón “A fondo, siempre con el asistente revisor”.';
const NOTA_GASTA =
  'Cada renglón es un solo asistente: no se suman. El asistente revisor va aparte y revisa uno de cada cinco papeles (y los que tocan siempre: la primera vez con la empresa, un instructivo nuevo, la primera vez que va normal o algo que no cuadra). El asistente redactor sólo trabaja cuando hay un instructivo nuevo, y sólo ahí se suman los tres: el asistente redactor, la prueba desde cero del papel y el asistente revisor.';
/** Los renglones de lo que cabe que le tocan a un papel a fondo: con lo medido, y mientras todos llevan revisor. */
const A_FONDO = {
  porSorteo: { lugar: 1, dice: 'con el asistente revisor uno de cada cinco, como el segundo' },
  siempre: { lugar: 2, dice: 'siempre con el asistente revisor, como el tercer' },
} as const;
const NOTA_PLANES =
  'Con lo que Anthropic publica de cada plan: Ultra trae 10 veces lo de Pro a la semana y no tiene límite de 5 horas; Max, 5 veces cada 5 horas y cada semana; en Team, el asiento estándar 1.25 y el premium 6.25 veces la sesión de Pro. La semana de Team no se publica: se supone igual a su sesión. Tu renglón, como tu tabla de arriba.';
const EN_UN_DESPACHO = 'medidos en un despacho con el plan Ultra de Claude';
/** Los de una sola persona van antes que los de Team. */
const ORDEN: readonly PlanId[] = ['pro', 'max_5x', 'max_20x', 'team_estandar', 'team_premium'];
const NO_LA_TRAE = 'no la trae';

/**
 * Expresses the assistants as multiples of one paper done at 'max', except the normal paper, which
 * has its own 'medium' figure. Headings and cells are both mapped from ventanas, which keeps them
 * aligned when the five-hour limit is left out. With 3 points per paper, the redactor row is 1.75
 * × 3 = 5.25.
 */
function loQueGasta(gasto: Gasto, ventanas: readonly Ventana[]): BoardTable {
  const fila = (nombre: string, veces: number, esfuerzo: Esfuerzo = 'max') => [
    nombre,
    ...ventanas.map(ventana => porcentaje(veces * gasto(esfuerzo, ventana))),
  ];
  const columnas = { cinco: 'De tu límite de 5 horas', semanal: 'De tu límite de la semana' };
  return {
    titulo: 'Cuánto gasta cada asistente de tu límite de Claude',
    columnas: ventanas.map(ventana => columnas[ventana]),
    filas: [
      fila('Un papel a fondo, sin el asistente revisor', 1),
      fila('Un papel normal, sin el asistente revisor', 1, 'medium'),
      fila('El asistente revisor, aparte, por cada papel que revisa', REVISOR),
      fila('El asistente redactor, sólo con un instructivo nuevo', REDACTOR),
    ],
    nota: NOTA_GASTA,
  };
}

/**
 * Divides what a paper takes of the week by what it takes of five hours, once per effort, to get
 * the weekly share of a full window. On a plan with 5 times Pro in both limits, 'max' gives 2 / 12
 * and 'medium' 1 / 8, which read as "13 a 17 %".
 */
function ventanasCompletas(gasto: Gasto): string | null {
  const partes = (['max', 'medium'] as const)
    .map(esfuerzo => (100 * gasto(esfuerzo, 'semanal')) / gasto(esfuerzo, 'cinco'))
    .filter(parte => parte > 0 && Number.isFinite(parte));
  const [menos, mas] = [Math.min(...partes), Math.max(...partes)].map(Math.round) as [
    number,
    number,
  ];
  // Has to come before the division below. With no parts left, Math.min and Math.max return
  // infinities, and a share that rounds to 0 can't be a divisor.
  if (partes.length === 0 || mas === 0) return null;
  const gasta = menos === mas ? mas : `${menos} a ${mas}`;
  // Uses the larger share, so the number of windows is the cautious one: 100 / 17 gives 5, not the
  // 7 that 13 would give. A share above 100 gives 0 and the clause is dropped.
  const alcanzan = Math.floor(100 / mas);
  const alcanza = alcanzan === 1 ? 'una ventana completa' : `unas ${alcanzan} ventanas completas`;
  return `Usar a fondo una ventana de 5 horas gasta unos ${gasta} % de la semana${alcanzan > 0 ? `: la semana alcanza para ${alcanza}` : ''}.`;
}

/**
 * Compares the plans for a single way of working, the one picked by lugar. The person's own row is
 * not calculated here but received ready-made in suyas, five hours first and week second, so it
 * repeats the figures of the table above.
 */
function conCadaPlan(
  plan: PlanDelTablero | null,
  suyas: readonly [cinco: string, semana: string],
  { lugar, dice }: (typeof A_FONDO)[keyof typeof A_FONDO],
): BoardTable {
  const filas = ORDEN.map(id => {
    const cada = planDe(id);
    // A plan that carries flags but no id matches nothing, and then no row is marked as the
    // person's own.
    if (cada.id === plan?.id) return [`${cada.nombre} (el tuyo)`, ...suyas];
    // Passing null leaves the person's measurements out: the other plans are scaled from the
    // reference account alone.
    const gasto = gastoDe(null, cada);
    // lugar is an index into MODOS, and explicar uses the same index on the rows of cuantosCaben.
    // Reordering MODOS means updating A_FONDO.
    const en = (ventana: Ventana) => cuantos(caben(MODOS[lugar].gasta(gasto, ventana)));
    return [cada.nombre, cada.sesion === null ? NO_LA_TRAE : en('cinco'), en('semanal')];
  });
  return {
    titulo: 'Con cada plan de Claude',
    columnas: ['Cada 5 horas', 'A la semana'],
    filas,
    nota: `A fondo y ${dice} renglón de arriba. ${NOTA_PLANES}`,
  };
}
/** «Max, que trae 5 veces lo de Pro a la semana (…)». */
function describir({ id, nombre, veces }: PlanSize): string {
  // The Team plans are described against Pro's session instead of its week, in line with what
  // NOTA_PLANES says about their unpublished weekly limit.
  const de = id.startsWith('team') ? 'la sesión de Pro' : 'lo de Pro a la semana';
  const trae = veces === 1 ? '' : `, que trae ${veces} veces ${de}`;
  return `${nombre}${trae} (Ultra trae 10 veces lo de Pro; support.claude.com, leído el 31 de octubre de 2026)`;
}

/**
 * Picks the sentence by how much was measured: fixed figures, nothing, both efforts, or just one.
 * The order matters, because fijas takes the unmeasured case with a weekly factor of 1, so in the
 * next unmeasured case llevado has text to show.
 */
function fuenteDe(consumo: Consumo | null, plan: PlanDelTablero | null, fijas: boolean): string {
  if (fijas)
    return `Son aproximados, ${EN_UN_DESPACHO} (antes se llamaba Max 20x). Con el plan Max caben más o menos la mitad a la semana.`;
  const conMedida = medidos(consumo, plan);
  // A factor other than 1 needs a plan with a positive veces, so plan is not null when describir
  // runs.
  const llevado = factores(plan).semanal === 1 ? '' : describir(plan as PlanSize);
  if (conMedida.length === 0)
    return `Son aproximados: ${EN_UN_DESPACHO} y llevados a tu plan, ${llevado}.`;
  // Reports the smaller of the run counts behind the two limits, so the text never claims more
  // runs than either figure has: 4 for five hours and 6 for the week gives 4. Without a five-hour
  // limit only the weekly count is used. Call it only for efforts that medidos returned, since the
  // assertions rely on that.
  const corridas = (esfuerzo: Esfuerzo) => {
    const { cinco, semanal } = consumo![esfuerzo]!;
    const suyas = [semanal, !sinCinco(plan) && cinco].flatMap(una => (una ? [una.corridas] : []));
    return Math.min(...suyas);
  };
  const conCuantas = (esfuerzo: Esfuerzo) => {
    const n = corridas(esfuerzo);
    return n === 1 ? '1 corrida tuya que corrió sola' : `${n} corridas tuyas que corrieron solas`;
  };
  if (conMedida.length === 2)
    return `Con tus corridas que corrieron solas: ${corridas('max')} a fondo y ${corridas('medium')} ${corridas('medium') === 1 ? 'normal' : 'normales'}. El asistente revisor y el asistente redactor, en proporción a tus papeles a fondo. Son aproximados.`;
  // Stays empty when the plan has the reference size, as nothing was scaled then.
  const demas = llevado && ` Lo que no se ha medido va llevado a tu plan, ${llevado}.`;
  return conMedida[0] === 'max'
    ? `Los papeles a fondo, con ${conCuantas('max')}, y el asistente revisor y el asistente redactor en proporción. Los normales, ${EN_UN_DESPACHO}. Son aproximados.${demas}`
    : `Los papeles normales, con ${conCuantas('medium')}. Lo demás, medido en un despacho con el plan Ultra de Claude. Son aproximados.${demas}`;
}

/** `seMidio`: con el modelo de hoy hay papeles que van normal. */
export function explicar(
  consumo: Consumo | null,
  duracion: AuditDuration | null,
  plan: PlanDelTablero | null,
  seMidio = true,
): BoardExplanation {
  // One function feeds the spending table, the window sentence and, unless the fixed figures
  // apply, the counts of papers, so they can't drift apart.
  const gasto = gastoDe(consumo, plan);
  const conCinco = !sinCinco(plan);
  // The order here is the column order of the spending table.
  const ventanas: Ventana[] = conCinco ? ['cinco', 'semanal'] : ['semanal'];
  // Sin nada medido y en un plan como el de la referencia, se dicen sus cifras ya redondeadas.
  const fijas = medidos(consumo, plan).length === 0 && factores(plan).semanal === 1;
  // Selects both the row that is copied into the plan comparison and the words that describe it.
  const comoVan = seMidio ? A_FONDO.porSorteo : A_FONDO.siempre;
  // Mientras todos van igual, cuántos caben también se dice en «Tu equipo» y al pedirlos: sale de la misma cuenta.
  const filas = cuantosCaben(
    fijas && seMidio ? null : gasto,
    duracion?.semanas ?? SEMANAS_TIPICAS,
    conCinco,
  );
  // Skips the row name and takes the next two cells. What they hold depends on conCinco: with it
  // they are five hours and week; without it the row starts at the week, so primera is the weekly
  // figure and segunda the monthly one, which goes unused.
  const [, primera = '', segunda = ''] = filas[comoVan.lugar]!;
  return {
    titulo: 'Por qué un papel tarda más que otro',
    parrafos: seMidio ? PARRAFOS : [porAhora(plan?.porUso ? '' : SU_RENGLON), ...PARRAFOS],
    gasta: loQueGasta(gasto, ventanas),
    ventanas: !conCinco
      ? null
      : fijas
        ? 'Usar a fondo una ventana de 5 horas gasta unos 25 a 30 % de la semana: la semana alcanza para unas 3 ventanas completas.'
        : ventanasCompletas(gasto),
    caben: {
      titulo: 'Cuántos papeles caben',
      columnas: [
        ...(conCinco ? ['Cada 5 horas'] : []),
        'A la semana',
        'Al mes',
        'En esta auditoría',
      ],
      filas,
      nota: `Al mes, lo de la semana × ${SEMANAS_DEL_MES} (las semanas que tiene un mes, en promedio). ${duracionTexto(duracion)}`,
    },
    planes: conCadaPlan(plan, conCinco ? [primera, segunda] : [NO_LA_TRAE, primera], comoVan),
    fuente: fuenteDe(consumo, plan, fijas),
  };
}
