// A qué paso va la ventana de cinco horas y cuándo se llenaría.
import { cuando } from '../../../cimientos/texto/comun/cuando.ts';
import { RESERVA, type Sample, type UsageWindow } from './registros.ts';
import { mismoMomento } from './renovacion.ts';

const MINUTO = 60_000;
const HORA = 60 * MINUTO;
const MAXIMO = 200;
/** En puntos por hora: con menos que esto, no se dice cuándo se llena. */
const QUIETO = 0.05;

type Cinco = Pick<UsageWindow, 'pct' | 'hasta'>;

/** Las muestras con una más; si ya es otra ventana, empiezan de nuevo. */
export function conMuestra(muestras: readonly Sample[], { pct, hasta }: Cinco, t: number) {
  const ultima = muestras.at(-1);
  const esOtra =
    ultima &&
    ((ultima.hasta !== null && hasta !== null && !mismoMomento(ultima.hasta, hasta)) ||
      pct < ultima.pct - 1);
  // Las que todavía no llegan son de antes de corregirse el reloj.
  const siguen = esOtra ? [] : muestras.filter(una => una.t >= t - 5 * HORA && una.t <= t);
  const previa = siguen.at(-1);
  if (!previa || t - previa.t >= MINUTO || previa.pct !== pct) siguen.push({ t, pct, hasta });
  return siguen.slice(-MAXIMO);
}

export interface Pace {
  pct: number;
  /** Puntos por hora, si hay muestras con que medirlo. */
  porHora: number | null;
  /** Cuándo se renueva, cuándo llega a la reserva y cuándo se llena, en milisegundos. */
  renueva: number | null;
  reserva: number | null;
  llena: number | null;
  antesDeRenovar: boolean | null;
  texto: string | null;
}

/** «hoy a las 5:40 p. m.», «mañana a la 1:00 a. m.», «el jueves a las 9:00 a. m.». */
export const horaEnEspanol = (momento: number, ahora: number): string =>
  cuando(momento, ahora, { conFecha: false });

function frase({ renueva, reserva, llena, antesDeRenovar }: Omit<Pace, 'texto'>, ahora: number) {
  const seRenuevan = renueva === null ? '' : `se renuevan ${horaEnEspanol(renueva, ahora)}`;
  // Cada una acaba en una hora, que ya trae su punto.
  if (reserva === null || llena === null || llena <= ahora)
    return seRenuevan ? `Tus 5 horas ${seRenuevan}` : null;
  if (!antesDeRenovar)
    return `A este ritmo, tus 5 horas no se llenan antes de renovarse: ${seRenuevan}`;
  const llegan =
    reserva > ahora ? `llegan al ${100 - RESERVA} % ${horaEnEspanol(reserva, ahora)} y ` : '';
  const seLlenan = `se llenan ${horaEnEspanol(llena, ahora)}`;
  return `A este ritmo, tus 5 horas ${llegan}${seLlenan}${seRenuevan && `; ${seRenuevan}`}`;
}

/** null si la ventana ya se renovó. */
export function ritmo(
  muestras: readonly Sample[],
  { pct, hasta }: Cinco,
  ahora: number,
): Pace | null {
  if (hasta !== null && hasta <= ahora) return null;
  const recientes = muestras.filter(una => una.t >= ahora - HORA);
  const [primera, ultima] = [recientes[0], recientes.at(-1)];
  const tiempo = primera && ultima ? ultima.t - primera.t : 0;
  const porHora =
    primera && ultima && tiempo >= 15 * MINUTO
      ? (Math.max(0, ultima.pct - primera.pct) / tiempo) * HORA
      : null;
  const llegaA = (tope: number) =>
    ultima && porHora !== null && porHora > QUIETO
      ? ultima.t + (Math.max(0, tope - ultima.pct) / porHora) * HORA
      : null;
  const llena = llegaA(100);
  const paso = {
    pct,
    porHora,
    renueva: hasta,
    reserva: llegaA(100 - RESERVA),
    llena,
    antesDeRenovar: llena === null ? null : hasta === null || llena < hasta,
  };
  return { ...paso, texto: frase(paso, ahora) };
}
