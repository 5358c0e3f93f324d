// Qué se cuenta de una ausencia. Nada de aquí lleva la hora de ahora: mientras no pase nada nuevo, dice
// lo mismo y el panel no se vuelve a pintar.
import type { Corrida, Papel } from '../../../cimientos/panel/comun/avance.ts';
import type { Tono } from '../../../cimientos/panel/comun/estados.ts';
import { type PreguntaAbierta, teEspera } from '../../teespera/comun/teespera.ts';
import type { MientrasNoEstabas, Parte } from './panel.ts';

const HORA = 3_600_000;
/** Una tarde o una noche; no la comida. */
export const AUSENCIA = 3 * HORA;
const OTRA_SEMANA = 5 * 60_000;
/** Un corte lleva la hora en que la fila lo halló: si la compu se apagó, poco después de abrir la aplicación. */
const EN_HALLAR_UN_CORTE = 5 * 60_000;

/** Cuánto iba de la semana de Claude. */
export interface Semana {
  pct: number;
  /** Cuándo se renueva, en milisegundos. */
  hasta: number | null;
}

export interface Ausencia {
  /** La última vez que vio la auditoría, en milisegundos. */
  desde: number;
  /** Cuándo volvió: lo de después ya lo vio. */
  hasta: number;
  semana: Semana | null;
}

const PASO = {
  revisados: ['ok', 'terminó y pasó su revisión', 'terminaron y pasaron su revisión'],
  esperan: ['azul', 'terminó y espera su revisión', 'terminaron y esperan su revisión'],
  porCorregir: [
    'warn',
    'pasó su revisión con algo por corregir',
    'pasaron su revisión con algo por corregir',
  ],
  cortados: [
    'warn',
    'se cortó de golpe y volvió solo a la fila',
    'se cortaron de golpe y volvieron solos a la fila',
  ],
  pausados: [
    'warn',
    'se pausó porque gastaba más del doble de lo que suele',
    'se pausaron porque gastaban más del doble de lo que suelen',
  ],
  fallaron: ['rojo', 'no terminó', 'no terminaron'],
} as const satisfies Record<string, readonly [Tono, string, string]>;
type Que = keyof typeof PASO;

const COMO_QUEDO: Readonly<Record<string, Que>> = {
  listo: 'revisados',
  revisado: 'revisados',
  por_calificar: 'esperan',
  calificando: 'esperan',
  por_corregir: 'porCorregir',
};

const paroElVigilante = ({ vigilante }: Corrida) =>
  Boolean((vigilante as { paro?: unknown } | undefined)?.paro);

function quePaso(corrida: Corrida, papel: Papel | undefined): Que | null {
  const { a_peticion, estado, siguio_en, corte, id } = corrida;
  // Lo que terminó y ya se volvió a hacer lo cuenta su última corrida.
  if (estado === 'terminada')
    return papel?.corrida === id ? (COMO_QUEDO[papel.estado] ?? null) : null;
  // Lo que falló, también; una corrección que falló deja en el papel su corrida de antes, y sí se cuenta.
  const fallo = papel?.corrida && papel.corrida > id ? null : 'fallaron';
  if (estado === 'error') return fallo;
  // No falló la que alguien ya no quiso.
  if (estado !== 'detenida' || a_peticion) return null;
  if (siguio_en && corte) return 'cortados';
  if (paroElVigilante(corrida)) return 'pausados';
  return siguio_en ? null : fallo;
}

export function gastoDeLaSemana(antes: Semana | null, ahora: Semana | null): string | null {
  if (!antes || !ahora) return null;
  if (antes.hasta && ahora.hasta && Math.abs(antes.hasta - ahora.hasta) > OTRA_SEMANA) return null;
  // Con las cifras que se leen: si no, «1 punto» iría de 34 % a 36 %.
  const [iba, va] = [Math.round(antes.pct), Math.round(ahora.pct)];
  const puntos = va - iba;
  if (puntos < 0) return null;
  if (puntos === 0) return `Casi nada de tu semana de Claude (va en ${va} %)`;
  return `${puntos} ${puntos === 1 ? 'punto' : 'puntos'} de tu semana de Claude (de ${iba} % a ${va} %)`;
}

interface LoQueHay {
  ausencia: Ausencia;
  horas: number;
  /** Todas las del ejercicio: en una noche larga terminan más de las que enseña el panel. */
  corridas: readonly Corrida[];
  papeles: readonly Papel[];
  preguntas?: readonly PreguntaAbierta[];
  semana: Semana | null;
  /** Con el legajo cerrado, sus papeles ya no esperan a nadie. */
  cerrada?: boolean;
}

const llave = (rubro: unknown, nombre: unknown) => `${rubro}|${nombre}`;

export function mientrasNoEstabas({
  ausencia,
  horas,
  corridas,
  papeles,
  preguntas = [],
  semana,
  cerrada = false,
}: LoQueHay): MientrasNoEstabas | null {
  const porLlave = new Map(papeles.map(papel => [llave(papel.rubro, papel.nombre), papel]));
  const paso = new Map<Que, string[]>();
  for (const corrida of corridas) {
    const fin = Date.parse(corrida.fin ?? '');
    const hasta = ausencia.hasta + (corrida.corte ? EN_HALLAR_UN_CORTE : 0);
    if (corrida.regresion || !(fin > ausencia.desde && fin <= hasta)) continue;
    const que = quePaso(corrida, porLlave.get(llave(corrida.rubro, corrida.papel)));
    if (que) paso.set(que, [...(paso.get(que) ?? []), corrida.papel ?? '']);
  }
  const partes = (Object.keys(PASO) as Que[]).flatMap((que): Parte[] => {
    const suyos = paso.get(que);
    if (!suyos) return [];
    const [tono, uno, varios] = PASO[que];
    const texto = `${suyos.length} ${suyos.length === 1 ? uno : varios}`;
    return [{ tono, texto, papeles: [...new Set(suyos)] }];
  });
  // Lo que le espera lo dice completo la lista que va debajo; aquí sólo cuenta lo que ya le esperaba al volver.
  const yaEstaba = (cuando?: string | null) => !(Date.parse(cuando ?? '') > ausencia.hasta);
  const esperan = teEspera({
    papeles: cerrada ? [] : papeles.filter(({ desde }) => yaEstaba(desde)),
    preguntas: preguntas.filter(({ t }) => yaEstaba(t)),
  });
  if (partes.length === 0 && esperan.length === 0) return null;
  return { horas, partes, gasto: gastoDeLaSemana(ausencia.semana, semana) };
}
