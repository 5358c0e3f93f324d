// La tarjeta de un papel en «Cómo trabaja cada papel»: cómo va hoy y por qué, cuánto tarda, cuánto gasta
// y cómo le fue la última vez.
import { conMayuscula } from '../../../cimientos/preguntas/comun/costo.ts';
import { ESFUERZOS, esComparacion, hoyDeCorrida, razonDe, razonesDe } from './motivos.ts';
import { porcentaje } from './palabras.ts';
import type { CorridaDelTablero, GastoMedido, Hoy, PapelDelTablero, Tiempos } from './registros.ts';

/** Con cuántas normales seguidas sin falla queda firme un papel. */
export const FIRME = 3;
/**
 * States in which a run has not finished, so its own reasons describe the present better than the
 * plan for the next run.
 */
const EN_CURSO = ['en_fila', 'preparando', 'corriendo'];
/**
 * Odds written as words; hoyDelPapel prints other odds as digits.
 */
const SORTEO: Readonly<Record<number, string>> = { 5: 'cinco', 10: 'diez' };

export interface PaperToday {
  que: string;
  porque: string | null;
  esfuerzo: 'max' | 'medium';
  motivo: string | null;
  /** Al terminar, lo califica el asistente revisor. */
  revisor: boolean;
}

/**
 * Joins the reasons into one sentence, or returns '' when there are none, which hoyDelPapel turns
 * into null.
 */
function porqueDe({ estado, seguidas = 0 }: PapelDelTablero, hoy: Hoy, firme: number): string {
  const { motivo_esfuerzo: suyo, juez, motivo } = hoy;
  if (suyo === 'regresa')
    return 'Su última corrida normal falló: así sigue hasta que una pase sin falla.';
  const probado = suyo === 'probado';
  const razones = razonesDe(hoy);
  // Replacing index 0 is right because 'probado' has its own text in MOTIVOS, so razonesDe puts it
  // first. A reviewer's reason, if there is one, stays behind it.
  if (probado && estado === 'firme')
    razones[0] = `quedó firme${seguidas > 0 ? ` con ${seguidas} corridas seguidas, normal, sin falla` : ''}`;
  // razonesDe adds a reviewer's reason only when the reviewer goes, so the lost draw has to be
  // added here.
  if (juez === false && motivo === 'sin_sorteo') razones.push(razonDe(motivo));
  const corridas = seguidas === 1 ? 'corrida' : 'corridas';
  // Progress towards firm, shown only for a proven paper in state 'medio'. With seguidas 2 and
  // firme 3 it reads "; lleva 2 corridas normal sin falla y con 3 queda firme".
  const lleva =
    probado && estado === 'medio' && seguidas >= 1
      ? `; lleva ${seguidas} ${corridas} normal sin falla y con ${firme} queda firme`
      : '';
  const dicho = razones.join(' y ') + lleva;
  return dicho && `${conMayuscula(dicho)}.`;
}

/**
 * Describes the run in progress when it states its reasons, and otherwise the paper's own hoy.
 * Comparison runs are passed over, since they redo an approved paper and don't show how it goes
 * today.
 */
export function hoyDelPapel(papel: PapelDelTablero, firme = FIRME): PaperToday | null {
  const ultima = papel.corridas?.at(-1);
  const enCurso = ultima && EN_CURSO.includes(ultima.estado ?? '') && !esComparacion(ultima);
  const hoy =
    enCurso && (ultima.motivo_esfuerzo || ultima.motivo_revision)
      ? hoyDeCorrida(ultima)
      : papel.hoy;
  const esfuerzo = hoy?.esfuerzo;
  // Any other effort, 'high' included, gives null; the check also narrows the type for PaperToday.
  if (!hoy || (esfuerzo !== 'max' && esfuerzo !== 'medium')) return null;
  const sorteo = hoy.cada ? (SORTEO[hoy.cada] ?? hoy.cada) : SORTEO[5];
  // Three states, not two: null or undefined means the draw is still to come, so the odds are told
  // instead. Without cada they are one in five.
  const revisor =
    hoy.juez === true
      ? ' y con el asistente revisor'
      : hoy.juez === false
        ? ' y sin el asistente revisor'
        : `; el asistente revisor, uno de cada ${sorteo} por sorteo`;
  return {
    que: `Hoy va ${ESFUERZOS[esfuerzo]}${revisor}.`,
    porque: porqueDe(papel, hoy, firme) || null,
    esfuerzo,
    motivo: hoy.motivo_esfuerzo ?? null,
    revisor: hoy.juez === true,
  };
}

/**
 * Zero is a valid time. Negative numbers, NaN and missing values become null, meaning not
 * measured.
 */
const minutosDe = (minutos: number | undefined): number | null =>
  typeof minutos === 'number' && minutos >= 0 ? minutos : null;

/** Primero el esfuerzo de hoy. */
export function tarda(tiempos: Tiempos = {}, primero: string | null = null): string | null {
  // A Set keeps the first position of a repeated value, so 'medium' as primero gives medium, max,
  // high.
  const orden = [...new Set([primero ?? 'max', 'max', 'high', 'medium'])];
  const conTiempo = orden.flatMap(cual => {
    const minutos = minutosDe(tiempos[cual]?.minutos);
    return minutos === null || !ESFUERZOS[cual] ? [] : [{ minutos, palabra: ESFUERZOS[cual] }];
  });
  if (conTiempo.length === 0) return null;
  const partes = conTiempo.map(({ minutos, palabra }, i) =>
    minutos < 1
      ? `menos de un minuto ${palabra}`
      : `unos ${Math.round(minutos)}${i === 0 ? ' min' : ''} ${palabra}`,
  );
  // The last part is taken off to be joined with "y": "Tarda unos 30 min a fondo, unos 20 en alto
  // y unos 10 normal."
  const final = partes.pop();
  return `Tarda ${partes.length > 0 ? `${partes.join(', ')} y ` : ''}${final}.`;
}

const POR: Readonly<Record<string, string>> = {
  juez: 'el asistente revisor',
  programa: 'la revisión por programa',
};
const RESULTADOS: Readonly<Record<string, string>> = {
  limpio: 'no le encontró nada',
  salvedad: 'encontró una salvedad',
  metodo: 'encontró un error de método',
  cifra: 'encontró una cifra mal',
  no_pasa: 'dijo que no pasa',
};

/** La que nadie ha calificado; sólo se califica la que entregó su papel. */
const EN_QUE_QUEDO: Readonly<Record<string, string>> = {
  en_fila: 'espera su turno',
  preparando: 'todavía corre',
  corriendo: 'todavía corre',
  detenida: 'no terminó',
  error: 'no terminó',
};

/** La última corrida en un renglón. */
export function ultima(corrida: CorridaDelTablero): string {
  const minutos = minutosDe(corrida.minutos);
  const { resultado, por = '', estado = '' } = corrida;
  // A grade wins over the state. A result code without a text is printed as it came, and an
  // ungraded run with an unlisted state reads "sin calificar todavía".
  const calificacion = resultado
    ? `${POR[por] ?? 'la revisión'} ${RESULTADOS[resultado] ?? resultado}`
    : (EN_QUE_QUEDO[estado] ?? 'sin calificar todavía');
  const partes = [
    ESFUERZOS[corrida.esfuerzo ?? corrida.esfuerzo_pedido ?? ''],
    minutos !== null && (minutos < 1 ? 'menos de un minuto' : `${Math.round(minutos)} min`),
    calificacion,
  ];
  return `Última corrida: ${partes.filter(Boolean).join(' · ')}`;
}

export interface GastoDePapel {
  semanal?: { pct: number; corridas: number | null };
  cinco?: { pct: number };
}

/** Lo que de verdad se midió, por esfuerzo. */
export function gastoDe(gasto: GastoMedido = {}): Record<string, GastoDePapel> {
  // Goes through the keys of ESFUERZOS, so unknown efforts are dropped. The typeof checks let a
  // measured 0 through, while a missing pct leaves out its whole limit; an effort with neither
  // limit gets no entry.
  return Object.fromEntries(
    Object.keys(ESFUERZOS).flatMap(cual => {
      const { semanal, cinco } = gasto[cual] ?? {};
      const suyo: GastoDePapel = {
        ...(typeof semanal?.pct === 'number' && {
          semanal: { pct: semanal.pct, corridas: semanal.corridas ?? null },
        }),
        ...(typeof cinco?.pct === 'number' && { cinco: { pct: cinco.pct } }),
      };
      return Object.keys(suyo).length > 0 ? [[cual, suyo]] : [];
    }),
  );
}

export interface PorEsfuerzo {
  esfuerzo: 'max' | 'medium';
  medido: boolean;
  /** Se midió lo que gasta. */
  gasta: boolean;
  texto: string;
}

export function porEsfuerzo(tiempos: Tiempos = {}, gasto: GastoMedido = {}): PorEsfuerzo[] {
  const limpio = gastoDe(gasto);
  return (['max', 'medium'] as const).map(esfuerzo => {
    const minutos = minutosDe(tiempos[esfuerzo]?.minutos);
    const pct = limpio[esfuerzo]?.semanal?.pct;
    // A pct of 0 still yields text ("menos de 0.25 %"), so it counts as measured; only an empty
    // string means there is nothing to say.
    const parte = pct === undefined ? '' : porcentaje(pct);
    const tiempo =
      minutos === null
        ? ''
        : minutos < 1
          ? 'menos de un minuto'
          : `unos ${Math.round(minutos)} min`;
    const medido = tiempo !== '' || parte !== '';
    // When just one half is known, the other is named as unmeasured: "A fondo: unos 30 min · lo
    // que gasta, sin medir".
    const dice = medido
      ? `${tiempo || 'lo que tarda, sin medir'} · ${parte ? `${parte} de tu semana` : 'lo que gasta, sin medir'}`
      : 'sin medir';
    return {
      esfuerzo,
      medido,
      gasta: parte !== '',
      texto: `${conMayuscula(ESFUERZOS[esfuerzo]!)}: ${dice}`,
    };
  });
}
