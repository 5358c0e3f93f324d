// Cómo se dice en la página lo que se lleva gastado del límite de Claude, y lo que queda de él.
import type { LimitLeft } from '../../../cimientos/preguntas/comun/registros.ts';
import { type LimitsView, RESERVA, type VentanaVista } from './registros.ts';

/** Desde aquí se avisa, y desde aquí casi no queda. */
const PASO_AVISO = 80;
const PASO_ALTO = 93;

export type NivelDeUso = '' | 'aviso' | 'alto';

const nivelDe = (pct: number): NivelDeUso =>
  pct >= PASO_ALTO ? 'alto' : pct >= PASO_AVISO ? 'aviso' : '';

/** Cuánto se lleva de una ventana; sin dato, la barra va vacía. */
export function medida(ventana: VentanaVista | null) {
  if (!ventana) return { pct: 0, texto: 'sin dato', nivel: '' as NivelDeUso };
  const pct = Math.round(ventana.pct);
  return { pct, texto: `${pct} %`, nivel: nivelDe(pct) };
}

/** La ventana más gastada, en pocas palabras; si van iguales, la semana. */
export function resumenLimite(vista: LimitsView | null): { texto: string; nivel: NivelDeUso } {
  const { semana, cinco } = vista ?? {};
  if (!semana && !cinco) return { texto: 'sin dato', nivel: '' };
  const deSemana = semana ? Math.round(semana.pct) : -1;
  const deCinco = cinco ? Math.round(cinco.pct) : -1;
  const pct = Math.max(deSemana, deCinco);
  const cual = pct === deSemana ? 'de la semana' : 'de tus 5 horas';
  return { texto: `${pct} % ${cual}`, nivel: nivelDe(pct) };
}

/** De cuándo es el dato y cuándo se renueva la semana. */
export function renovacion({ semana, cinco, hace }: LimitsView): string {
  if (!semana && !cinco)
    return 'Sin dato reciente de tu cuenta: Varemo lo vuelve a preguntar solo.';
  const cuando = semana?.renueva;
  return [
    hace && `Dato de ${hace}.`,
    cuando && `La semana se renueva ${cuando}${cuando.endsWith('.') ? '' : '.'}`,
  ]
    .filter(Boolean)
    .join(' ');
}

/** Los puntos que Varemo todavía puede gastar sin tocar lo que es de la persona. */
export function quedaDelLimite(vista: LimitsView | null): LimitLeft | null {
  const { semana, cinco } = vista ?? {};
  if (!semana && !cinco) return null;
  const queda = (ventana?: VentanaVista | null) =>
    ventana ? Math.max(0, 100 - RESERVA - ventana.pct) : null;
  return {
    semana: queda(semana),
    cinco: queda(cinco),
    renuevaSemana: semana?.renueva ? `se renueva ${semana.renueva}` : null,
    renuevaCinco: cinco?.renueva ? `se renuevan ${cinco.renueva}` : null,
  };
}
