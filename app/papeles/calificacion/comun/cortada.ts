// Una calificación que se cortó de golpe: cómo se sabe, y qué se le dice a la persona.
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';

const DOS_MINUTOS = 2 * 60_000;

/** Con este principio, la calificación de esa corrida ya no se pide sola. */
export const SOLA_NO = 'sola-no:';
export const SI_SIGUE = 'Si en unos minutos sigue aquí, pídela con “Calificar”.';

/** Lo que se sabe del asistente de una auditoría. */
export interface AsistenteVivo {
  /** Cuándo se abrió, en milisegundos. */
  desde: number;
  trabaja: boolean;
  /** Claude no le contestó, y ya se esperó a que vuelva. */
  aMedias?: boolean;
  /** Desde cuándo no hace nada, en milisegundos. */
  quieto?: number;
}

interface Ahora {
  asistente: AsistenteVivo | null;
  ahora: number;
  /** Cuándo abrió la aplicación: nada de antes sigue vivo. */
  arranque: number;
}

/** Lo que se anotó con un reloj adelantado también es de hace rato. */
const lejos = (cuando: number, ahora: number): boolean => Math.abs(ahora - cuando) >= DOS_MINUTOS;

/** Los que dicen «Calificando» y ya nadie califica. */
export const cortadas = (
  papeles: readonly Papel[],
  { asistente, ahora, arranque }: Ahora,
): Papel[] =>
  papeles.filter(({ estado, corrida, desde }) => {
    const empezo = Date.parse(desde ?? '');
    if (estado !== 'calificando' || !corrida || Number.isNaN(empezo)) return false;
    if (empezo < arranque) return true;
    // Al abrir la auditoría, su asistente tarda en estar listo.
    if (!asistente) return lejos(empezo, ahora);
    return (asistente.desde > empezo || asistente.aMedias === true) && !asistente.trabaja;
  });

/** Los que su asistente dejó a medias: la persona lo detuvo, o acabó su turno sin decir cómo salieron. */
export const detenidas = (papeles: readonly Papel[], { asistente, ahora }: Ahora): Papel[] => {
  const quieto = asistente?.quieto ?? ahora;
  return papeles.filter(
    ({ estado, corrida, desde }) =>
      estado === 'calificando' &&
      corrida &&
      lejos(quieto, ahora) &&
      lejos(Date.parse(desde ?? ''), ahora),
  );
};

export const SE_DETUVO =
  'La calificación se quedó a medias: el asistente se detuvo. Pídela con “Calificar” cuando quieras.';

const GOLPE = 'de golpe (la luz, la compu o algo que cerró Varemo)';
const SIN_CLAUDE = 'porque Claude no contestó';
const NO_TERMINO = 'La calificación no terminó: se cortó';

interface ComoSigue {
  /** Varemo la vuelve a pedir. */
  sola: boolean;
  /** En Linux pudo seguir por su cuenta: pedirla ya pondría a dos a calificar lo mismo. */
  puedeSeguir?: boolean;
  /** Fue Claude quien no contestó. */
  sinClaude?: boolean;
}

export function notaDeCorte(
  veces: number,
  { sola, puedeSeguir = false, sinClaude = false }: ComoSigue,
): string {
  const varias = sinClaude
    ? `La calificación se cortó ${veces} veces seguidas; la última, porque Claude no contestó`
    : `La calificación se cortó de golpe ${veces} veces seguidas (la luz, la compu o algo que cerró Varemo)`;
  const una = `${NO_TERMINO} ${sinClaude ? SIN_CLAUDE : GOLPE}.`;
  if (puedeSeguir) return `${veces > 1 ? `${varias}.` : una} ${SI_SIGUE}`;
  if (sola) return `${una} Varemo la vuelve a pedir sola.`;
  if (veces > 1) return `${varias}: ya no se pide sola. Pídela con “Calificar” cuando quieras.`;
  return `${una} Pídela con “Calificar” cuando quieras.`;
}

export const seCorto = ({ nota }: Pick<Papel, 'nota'>): boolean =>
  Boolean(nota?.startsWith(NO_TERMINO));
