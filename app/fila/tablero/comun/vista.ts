// «Cómo trabaja cada papel»: lo que dice el programa del tablero, en palabras de la persona.
import { conMayuscula } from '../../../cimientos/preguntas/comun/costo.ts';
import { clavePapel } from './corriendo.ts';
import { type PaperCostView, vistaCosto } from './costo.ts';
import type { AuditDuration } from './duracion.ts';
import { type BoardExplanation, explicar } from './explica.ts';
import { type Consumo, gastoDe as gastoSegun, type PlanDelTablero, sinCinco } from './gasto.ts';
import { fechaLarga } from './palabras.ts';
import {
  FIRME,
  type GastoDePapel,
  gastoDe,
  hoyDelPapel,
  type PaperToday,
  type PorEsfuerzo,
  porEsfuerzo,
  tarda,
  ultima,
} from './papel.ts';
import type { PapelDelTablero, PaperBoard, Tiempos } from './registros.ts';

type Gastos = Record<string, GastoDePapel>;

export interface BoardRow {
  rubro: string;
  papel: string;
  estado: string;
  /** El color de su etiqueta. */
  clase: string;
  etiqueta: string;
  razon: string;
  hoy: Pick<PaperToday, 'que' | 'porque'> | null;
  tarda: string | null;
  esfuerzo: PaperToday['esfuerzo'] | null;
  /** Hoy, al terminar, lo califica el asistente revisor. */
  revisor: boolean;
  minutos: Record<string, number>;
  ultima: string | null;
  gasto: Gastos;
  porEsfuerzo: PorEsfuerzo[];
  /** Lo que encontró su última revisión. */
  nota: string | null;
  /** En qué otra compu corrió. */
  deOtra: string | null;
}

export interface PaperBoardView {
  explica: BoardExplanation;
  costo: PaperCostView | null;
  papeles: BoardRow[];
  pie: string;
  /** La cuenta de Claude paga lo que usa: no tiene una semana que se gaste. */
  porUso: boolean;
  /** Lo que gasta un papel de esta auditoría, por esfuerzo; lo que no se ha medido falta. */
  medido: Gastos;
  /** Los mismos papeles en las otras auditorías, por `clavePapel`. */
  despacho: Record<string, { minutos: Record<string, number>; gasto: Gastos; auditorias: number }>;
  referencia: { minutos: Record<'max' | 'medium', number> } & Record<
    'max' | 'medium',
    GastoDePapel
  >;
}

export const ESTADOS: Readonly<Record<string, string>> = {
  nuevo: 'Nuevo',
  medio_a_prueba: 'Normal, a prueba',
  medio: 'Normal',
  firme: 'Firme',
  regresa_maximo: 'Regresa a fondo',
  riesgo: 'Siempre a fondo',
  a_fondo: 'A fondo',
};
const VAN_NORMAL = ['medio_a_prueba', 'medio', 'firme'];

/** Lo que dice su etiqueta: el que hoy va a fondo no se llama normal, aunque así le haya ido bien. */
function claseDe(estado: string, hoy: PaperToday | null): string {
  if (hoy?.motivo === 'riesgo') return 'riesgo';
  return hoy?.esfuerzo === 'max' && VAN_NORMAL.includes(estado) ? 'a_fondo' : estado;
}

/** Lo que tarda un papel que nadie ha medido. */
const REF_MINUTOS = { max: 25, medium: 8 };

/** El programa todavía habla de jueces y de esfuerzo medio. */
const DE_HOY: readonly (readonly [RegExp, string])[] = [
  ['seguidas en medio', 'seguidas, normal,'],
  ['en medio', 'normal'],
  ['en máximo', 'a fondo'],
  ['a medio', 'a normal'],
  ['con juez', 'con el asistente revisor'],
  ['juez uno de cada', 'el asistente revisor, uno de cada'],
  ['del juez', 'del asistente revisor'],
].map(([antes, ahora]) => [new RegExp(`(?<!\\p{L})${antes}(?!\\p{L})`, 'gu'), ahora!]);

const razonDeHoy = (razon: string): string =>
  conMayuscula(DE_HOY.reduce((texto, [antes, ahora]) => texto.replace(antes, ahora), razon));

/** «Claude Opus 5.5». */
export function nombreDelModelo(id: string): string {
  const [, familia = '', mayor, menor] =
    /^claude-([a-z]+)-(\d+)(?:-(\d{1,2}))?(?:-\d{8})?$/.exec(id) ?? [];
  return mayor ? `Claude ${conMayuscula(familia)} ${mayor}${menor ? `.${menor}` : ''}` : id;
}

export function pie(medicion: PaperBoard['medicion']): string {
  if (!medicion?.modelo)
    return 'Normal contra a fondo todavía no se mide con ningún modelo: todo va a fondo.';
  const fecha = fechaLarga(medicion.fecha ?? '');
  return `Normal contra a fondo se midió con ${nombreDelModelo(medicion.modelo)}${fecha && ` el ${fecha}`}.`;
}

const minutosDe = (tiempos: Tiempos = {}): Record<string, number> =>
  Object.fromEntries(
    Object.entries(tiempos).flatMap(([cual, suyo]) =>
      typeof suyo?.minutos === 'number' ? [[cual, suyo.minutos]] : [],
    ),
  );

function fila(papel: PapelDelTablero, firme: number, porUso: boolean): BoardRow {
  const { estado, tiempos, de_otra: otra } = papel;
  // Lo que se midió con un plan de antes ya no le dice nada a quien paga lo que usa.
  const gasto = porUso ? {} : papel.gasto;
  const corrida = papel.corridas?.at(-1);
  const hoy = hoyDelPapel(papel, firme);
  const clase = claseDe(estado, hoy);
  const hallo = corrida?.resultado && corrida.resultado !== 'limpio' && corrida.nota;
  return {
    rubro: String(papel.rubro),
    papel: papel.papel,
    estado,
    clase,
    etiqueta: ESTADOS[clase] ?? conMayuscula(clase),
    razon: razonDeHoy(papel.razon ?? ''),
    hoy: hoy && { que: hoy.que, porque: hoy.porque },
    tarda: tarda(tiempos, hoy?.esfuerzo),
    esfuerzo: hoy?.esfuerzo ?? null,
    revisor: hoy?.revisor ?? true,
    minutos: minutosDe(tiempos),
    ultima: corrida ? ultima(corrida) : null,
    gasto: gastoDe(gasto),
    porEsfuerzo: porEsfuerzo(tiempos, gasto),
    nota: hallo || null,
    deOtra: otra
      ? otra.persona
        ? `la compu de ${otra.persona}`
        : (otra.nombre_compu ?? 'otra compu')
      : null,
  };
}

/** Sólo lo medido con su parte de la semana. */
const medidoDe = (consumo: PaperBoard['consumo']): Gastos =>
  Object.fromEntries(Object.entries(gastoDe(consumo ?? {})).filter(([, { semanal }]) => semanal));

function referenciaDe(
  consumo: Consumo | null,
  plan: PlanDelTablero | null,
): PaperBoardView['referencia'] {
  const gasto = gastoSegun(consumo, plan);
  const de = (cual: 'max' | 'medium'): GastoDePapel => ({
    semanal: { pct: gasto(cual, 'semanal'), corridas: null },
    ...(!sinCinco(plan) && { cinco: { pct: gasto(cual, 'cinco') } }),
  });
  return { minutos: REF_MINUTOS, max: de('max'), medium: de('medium') };
}

/** Null si el programa no contestó un tablero. */
export function vistaTablero(
  tablero: PaperBoard | null,
  duracion: AuditDuration | null,
  plan: PlanDelTablero | null,
): PaperBoardView | null {
  if (!Array.isArray(tablero?.papeles)) return null;
  const firme = tablero.umbrales?.firme ?? FIRME;
  const deLaCompu = (tablero.consumo_de_la_compu ?? null) as Consumo | null;
  const porUso = plan?.porUso === true;
  return {
    explica: explicar(deLaCompu, duracion, plan, Boolean(tablero.medicion?.modelo)),
    costo: vistaCosto(tablero.costo, porUso),
    papeles: tablero.papeles.map(papel => fila(papel, firme, porUso)),
    pie: pie(tablero.medicion),
    porUso,
    medido: medidoDe(tablero.consumo),
    despacho: Object.fromEntries(
      (tablero.despacho ?? []).map(({ rubro, papel, tiempos, gasto, auditorias = 1 }) => [
        clavePapel(rubro, papel),
        {
          minutos: Object.fromEntries(
            Object.entries(minutosDe(tiempos)).filter(
              ([cual]) => cual in { max: 1, high: 1, medium: 1 },
            ),
          ),
          gasto: gastoDe(gasto),
          auditorias,
        },
      ]),
    ),
    referencia: referenciaDe(deLaCompu, plan),
  };
}
