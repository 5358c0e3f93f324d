// «Tu plan de Claude», en palabras: lo que dice Claude Code, lo que la persona puede escoger y lo que
// con ese plan hace esta compu.
import type { LimitsView } from '../registros.ts';
import { CLAVE_DE_API, deFamilia, PLANES, type PlanId, planDe } from './planes.ts';

/** La cuenta de Claude, como la dice Claude Code. */
export interface CuentaDeClaude {
  conectado: boolean;
  metodo: string | null;
  /**
   * Kept as Claude Code gives it, in any letter case; familiaDe lowers it before use.
   */
  plan: string | null;
}

/** Lo que el programa de capacidad sabe del plan. */
export interface PlanAnswer {
  /**
   * When hace_papeles is null or absent, papelDe decides from the plan; an explicit false is
   * respected.
   */
  efectivo?: { hace_papeles?: boolean | null; aviso?: string | null } | null;
  medido?: {
    corridas: number;
    por_esfuerzo?: { max?: { pct: number } | null; medium?: { pct: number } | null } | null;
  } | null;
}

export interface PlanView {
  detectado: string;
  /** Vacía si no hay nada que escoger. */
  opciones: { id: PlanId; texto: string; elegido: boolean }[];
  /**
   * Null when there are fewer than two plans to pick from.
   */
  nota: string | null;
  /** Lo que se sabe de su límite de 5 horas. */
  ventana: string | null;
  papel: string;
  medido: string | null;
  aviso: string | null;
  fuente: string;
  cuenta: string;
}

export const FUENTE =
  'Las veces de cada plan, según Anthropic, al 31 de octubre de 2026: publica las de la semana de Ultra y de Max; las de Team, sólo por cada sesión de 5 horas, y su semana se supone igual hasta medirla.';
const TU_CUENTA =
  'Tu cuenta de Claude es sólo tuya: cada persona del despacho entra con la suya, en su compu.';

/**
 * Holds the families known to deFamilia plus three states that are not plans: api, ninguna and
 * sinCuenta. A family added in planes.ts needs its sentence here too, because the cast in
 * familiaDe hides a missing key from the type checker.
 */
const DETECTADO = {
  pro: 'Claude Code dice que tu cuenta es Pro.',
  max: 'Claude Code no distingue Max de Ultra: elige el tuyo.',
  ultra: 'Claude Code dice que tu cuenta es Ultra.',
  team: 'Claude Code dice que tu cuenta es de un plan Team, pero no qué asiento: elige el tuyo.',
  enterprise:
    'Tu cuenta es Enterprise: su límite lo fija tu contrato, así que Varemo lo mide con tus papeles.',
  api: 'Entraste con una clave de API: no hay límite de plan; se paga lo que se usa.',
  ninguna: 'Claude Code no dijo qué plan es tu cuenta: elige el tuyo.',
  sinCuenta:
    'Todavía no conectas tu cuenta de Claude. Cuando lo hagas, Varemo sabrá tu plan; mientras, puedes elegirlo.',
};

/**
 * Only the families with more than one possible plan have their own note; the rest get
 * NOTA_DE_TODOS.
 */
const NOTAS: Readonly<Record<string, string>> = {
  max: 'Max trae 5 veces lo de Pro cada 5 horas y cada semana. Ultra trae 10 veces lo de Pro cada semana, y con la cuenta verificada no tiene límite de 5 horas.',
  team: 'El asiento estándar trae 1.25 veces lo de Pro en cada sesión de 5 horas, y el premium, 6.25 veces.',
};
const NOTA_DE_TODOS =
  'Max trae 5 veces lo de Pro cada 5 horas y cada semana; Ultra, 10 veces cada semana, sin límite de 5 horas con la cuenta verificada. En Team, el asiento estándar trae 1.25 veces la sesión de Pro y el premium, 6.25.';

type Familia = keyof typeof DETECTADO;

/**
 * The order matters: a disconnected account counts as sinCuenta whatever its method or plan, and
 * an API key outranks the plan name. A plan of 'MAX' becomes 'max', and a name deFamilia does not
 * know becomes 'ninguna'.
 */
function familiaDe(cuenta: CuentaDeClaude | null): Familia {
  if (!cuenta?.conectado) return 'sinCuenta';
  if (cuenta.metodo === CLAVE_DE_API) return 'api';
  return deFamilia(cuenta.plan) ? (cuenta.plan!.toLowerCase() as Familia) : 'ninguna';
}

/**
 * A stored choice counts only if the account can be that plan. A Pro account with max_20x stored
 * gives 'pro', its single option; a Max account with nothing stored gives null, and so does
 * Enterprise, which offers none.
 */
function tamanoActual(ofrecidos: readonly PlanId[], guardado: PlanId | null): PlanId | null {
  if (guardado && ofrecidos.includes(guardado)) return guardado;
  // Si su familia sólo tiene uno, es ése.
  return ofrecidos.length === 1 ? ofrecidos[0]! : null;
}

function notaDe(familia: Familia, actual: PlanId | null): string {
  const nota = NOTAS[familia];
  if (!nota) return NOTA_DE_TODOS;
  // Relies on deFamilia listing the smallest plan first, the same one vecesDe assumes when nothing
  // valid was chosen. For Max without a choice, the note names max_5x.
  const [masChico] = deFamilia(familia)!;
  return actual
    ? nota
    : `${nota} Mientras no lo elijas, Varemo cuenta como ${planDe(masChico!).nombre}, el más chico.`;
}

/**
 * Speaks only when the limits seen on the account disagree with the choice or explain it. Max with
 * max_5x chosen and no five-hour limit suggests Ultra; with that limit present it says nothing, as
 * there is nothing to correct. Without limits data the result is null.
 */
function ventanaDe(familia: Familia, actual: PlanId | null, limites: LimitsView | null) {
  if (familia !== 'max' && familia !== 'ultra') return null;
  const esUltra = actual === 'max_20x';
  if (limites?.sinCinco)
    return esUltra
      ? 'Tu cuenta no trae límite de 5 horas: sólo cuenta el de la semana.'
      : 'Tu cuenta no trae límite de 5 horas: según Anthropic, eso sólo pasa con Ultra. Si es tu plan, elígelo.';
  return limites?.cinco && esUltra
    ? 'Tu cuenta todavía trae un límite de 5 horas: Anthropic lo quita solo al verificarla. No tienes que hacer nada.'
    : null;
}

function papelDe(familia: Familia, actual: PlanId | null, respuesta: PlanAnswer | null): string {
  if (familia === 'sinCuenta' && !actual)
    return 'Sin tu cuenta, esta compu todavía no hace papeles.';
  if (familia === 'api')
    return 'Con una clave de API, esta compu hace papeles: lo que cuesta cada uno se paga aparte.';
  // Uses ?? so that a false from the capacity program is not replaced by the plan rule. Under that
  // rule only Pro and Team estándar leave papers to another computer; an undecided plan, such as
  // Enterprise with null, counts as able to make them.
  const hace =
    respuesta?.efectivo?.hace_papeles ?? (actual !== 'pro' && actual !== 'team_estandar');
  return hace
    ? 'Con este plan, esta compu hace papeles: le tocan casi todos los de tu despacho.'
    : 'Con este plan, esta compu revisa, aprueba y le pregunta al asistente: los papeles los hace la compu de trabajo de tu despacho. Aquí, un papel a fondo se llevaría cerca de la décima parte de tu semana, y su revisión, casi otro tanto.';
}

/**
 * Rounds to tenths without a trailing zero: 0.52 becomes 5.2, then 5, then '0.5', while 1 stays
 * '1'.
 */
const aUnDecimal = (pct: number) => String(Math.round(pct * 10) / 10);

function medidoDe({ medido }: PlanAnswer): string | null {
  const { max, medium } = medido?.por_esfuerzo ?? {};
  // Each part depends on its object being present, not on its pct, so a measured 0 is still
  // reported. Missing efforts are filtered out before joining.
  const partes = [
    max && `un papel a fondo se lleva unos ${aUnDecimal(max.pct)} % de tu semana`,
    medium && `uno normal, unos ${aUnDecimal(medium.pct)} %`,
  ].filter(Boolean);
  // Runs without any percentage give nothing to say, so the whole sentence is dropped.
  if (!medido || partes.length === 0) return null;
  const corridas =
    medido.corridas === 1
      ? '1 corrida tuya que corrió sola'
      : `${medido.corridas} corridas tuyas que corrieron solas`;
  return `Medido con ${corridas}: ${partes.join('; ')}. Su revisión gasta casi lo que un papel a fondo. Es lo que usa Varemo para repartir.`;
}

/**
 * The account settles the family, the family settles the plans on offer, and the stored choice is
 * checked against those before any text is picked. Every text then uses that checked plan, so a
 * stale choice cannot leak into the wording.
 */
export function vistaPlan(
  cuenta: CuentaDeClaude | null,
  guardado: PlanId | null,
  respuesta: PlanAnswer | null,
  limites: LimitsView | null,
): PlanView {
  const familia = familiaDe(cuenta);
  const sinFamilia = familia === 'ninguna' || familia === 'sinCuenta';
  // With no known family all five plans are offered. An API key is not a family, so deFamilia
  // gives null and the list ends up empty.
  const ofrecidos = sinFamilia ? PLANES.map(({ id }) => id) : (deFamilia(familia) ?? []);
  const actual = tamanoActual(ofrecidos, guardado);
  const hayQueEscoger = ofrecidos.length > 1;
  return {
    detectado: DETECTADO[familia],
    opciones: hayQueEscoger
      ? ofrecidos.map(id => ({ id, texto: planDe(id).nombre, elegido: id === actual }))
      : [],
    nota: hayQueEscoger ? notaDe(familia, actual) : null,
    ventana: ventanaDe(familia, actual, limites),
    papel: papelDe(familia, actual, respuesta),
    medido: respuesta && medidoDe(respuesta),
    aviso: respuesta?.efectivo?.aviso || null,
    fuente: FUENTE,
    cuenta: TU_CUENTA,
  };
}
