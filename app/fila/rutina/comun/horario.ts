// La rutina del día: a qué hora y qué días revisa sola el asistente lo que llegó a la auditoría abierta, y
// cuál vuelta toca. Una que se perdió con la aplicación cerrada se hace en cuanto se abre.

import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { conMayuscula, DIAS, diasEntre } from '../../../cimientos/texto/comun/fecha.ts';
import { horaDeTexto } from '../../../cimientos/texto/comun/hora.ts';
import type { HorarioDeRutina } from '../../turnos/comun/compu.ts';
import { fechaRenueva } from '../../turnos/comun/renovacion.ts';

const MINUTO = 60_000;
/** Más tarde que esto, la vuelta va atrasada. */
const TARDE = 10 * MINUTO;
/** Con la de hoy tan cerca, la de otro día ya no se recupera. */
const YA_CASI = 2 * 60 * MINUTO;
const UN_DIA = 24 * 60 * MINUTO;
/** Hoy y los siete días de antes, o los que siguen. */
const DE_VISTA = 8;
const ENTRE_SEMANA = [1, 2, 3, 4, 5];

export interface Horario extends HorarioDeRutina {
  /** Sola, a su hora; o nada más a mano. */
  modo: 'sola' | 'mano';
}

export interface Rutina extends Horario {
  /** Cuándo corrió la última vez en cada auditoría. */
  ultimas: Readonly<Record<string, string>>;
  /** Desde cuándo vale este horario: lo de antes no se perdió, no existía. */
  desde?: string;
  /** Lo que la persona contestó al llegar casi a su límite; vale hasta que se renueve. */
  respuesta?: { renueva: string; decision: 'seguir' | 'pausar' };
}

/** Como la ve la página. */
export interface RutinaVista extends Horario {
  resumen: string;
  pausada: boolean;
}

const esHora = (hora: unknown): hora is string =>
  typeof hora === 'string' && /^([01]\d|2[0-3]):[0-5]\d$/.test(hora);

export function normalizar(leido: unknown): Rutina {
  const dicho = esRegistro(leido) ? leido : {};
  const { modo, hora, dias, ultimas, desde, respuesta, ...demas } = dicho;
  const esDia = (dia: unknown): dia is number =>
    Number.isInteger(dia) && DIAS[Number(dia)] !== undefined;
  const contesto =
    esRegistro(respuesta) &&
    typeof respuesta.renueva === 'string' &&
    (respuesta.decision === 'seguir' || respuesta.decision === 'pausar');
  return {
    ...demas,
    modo: modo === 'sola' ? 'sola' : 'mano',
    hora: esHora(hora) ? hora : '08:00',
    dias: Array.isArray(dias) ? [...new Set(dias.filter(esDia))].sort() : ENTRE_SEMANA,
    ultimas: esRegistro(ultimas) ? (ultimas as Record<string, string>) : {},
    ...(typeof desde === 'string' && { desde }),
    ...(contesto && { respuesta: respuesta as unknown as NonNullable<Rutina['respuesta']> }),
  };
}

/** La vuelta de ese día, o null si no le toca. */
function vueltaDe({ hora, dias }: Horario, ahora: number, masDias: number): number | null {
  const [horas = 0, minutos = 0] = hora.split(':').map(Number);
  const fecha = new Date(ahora);
  fecha.setDate(fecha.getDate() + masDias);
  fecha.setHours(horas, minutos, 0, 0);
  return dias.includes(fecha.getDay()) ? fecha.getTime() : null;
}

const deVista = Array.from({ length: DE_VISTA }, (_, dia) => dia);
/** La más reciente que ya pasó, corra sola o a mano. */
export const ultimaVuelta = (rutina: Horario, ahora: number): number | undefined =>
  deVista
    .map(dia => vueltaDe(rutina, ahora, -dia))
    .find((vuelta): vuelta is number => vuelta !== null && vuelta <= ahora);

/** Lo que se anotó con el reloj adelantado no cuenta: detendría todo hasta esa fecha. */
function cuandoFue(dicho: string | undefined, ahora: number): number {
  const cuando = Date.parse(dicho ?? '');
  return cuando - ahora < UN_DIA ? cuando : Number.NaN;
}

export const yaPaso = (ultima: string | undefined, vuelta: number, ahora: number): boolean =>
  cuandoFue(ultima, ahora) >= vuelta;

export interface Vuelta {
  programada: number;
  atrasada: boolean;
}

/** La que toca en este momento. */
export function toca(rutina: Rutina, ahora: number, ultima: string | undefined): Vuelta | null {
  const programada = rutina.modo === 'sola' ? ultimaVuelta(rutina, ahora) : undefined;
  if (programada === undefined || yaPaso(ultima, programada, ahora)) return null;
  if (programada < cuandoFue(rutina.desde, ahora)) return null;
  const hoy = vueltaDe(rutina, ahora, 0);
  if (hoy !== null && hoy > ahora && hoy - ahora < YA_CASI) return null;
  return { programada, atrasada: ahora - programada > TARDE };
}

/** «ayer», «el viernes»; nada si fue hoy. */
export function diaDeLaVuelta(programada: number, ahora: number): string | undefined {
  const dia = new Date(programada);
  const hace = diasEntre(dia, new Date(ahora));
  return hace > 1 ? `el ${DIAS[dia.getDay()]}` : hace === 1 ? 'ayer' : undefined;
}

/** La primera que todavía no llega. */
export const proximaVuelta = (rutina: Horario, ahora: number): number | null =>
  deVista
    .map(dia => vueltaDe(rutina, ahora, dia))
    .find(vuelta => vuelta !== null && vuelta > ahora) ?? null;

/** La persona la pausó y su límite todavía no se renueva; sin saber cuándo, hasta que se vea que hay lugar. */
export function enPausa({ respuesta }: Pick<Rutina, 'respuesta'>, ahora: number): boolean {
  if (respuesta?.decision !== 'pausar') return false;
  const hasta = fechaRenueva(respuesta.renueva, ahora);
  return hasta === null || hasta > ahora;
}

export function siguienteVuelta(
  rutina: Rutina,
  ahora: number,
  ultima: string | undefined,
): number | null {
  if (rutina.modo !== 'sola' || enPausa(rutina, ahora)) return null;
  if (toca(rutina, ahora, ultima)) return ahora;
  return proximaVuelta(rutina, ahora);
}

/** «Lo confirma la rutina de mañana.» */
export function quienConfirma(
  rutina: Rutina,
  ahora: number,
  ultima: string | undefined,
): string | null {
  const siguiente = siguienteVuelta(rutina, ahora, ultima);
  if (siguiente === null) return null;
  const mañana = new Date(ahora).setHours(24, 0, 0, 0);
  const pasado = new Date(mañana).setHours(24, 0, 0, 0);
  const cual =
    siguiente < mañana
      ? 'de hoy'
      : siguiente < pasado
        ? 'de mañana'
        : `del ${DIAS[new Date(siguiente).getDay()]}`;
  return `Lo confirma la rutina ${cual}.`;
}

/** «Lun a vie, 8:00 a. m.» */
export function resumen({ modo, dias, hora }: Horario): string {
  if (modo !== 'sola' || dias.length === 0) return 'A mano';
  const cuales =
    dias.length === 7
      ? 'diaria'
      : dias.join() === ENTRE_SEMANA.join()
        ? 'lun a vie'
        : dias.map(dia => DIAS[dia]!.slice(0, 3)).join(', ');
  return `${conMayuscula(cuales)}, ${horaDeTexto(hora)}`;
}

export const paraPantalla = (rutina: Rutina, ahora = Date.now()): RutinaVista => ({
  modo: rutina.modo,
  hora: rutina.hora,
  dias: rutina.dias,
  resumen: resumen(rutina),
  pausada: enPausa(rutina, ahora),
});
