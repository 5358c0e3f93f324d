// Al pie de la hoja de un pendiente de otra compu: a dónde va lo que se contesta desde aquí.
import type { PendienteEnPantalla } from '../../../equipo/entre_compus/comun/pantalla.ts';
import { compuDeConMayuscula } from '../../../equipo/entre_compus/comun/quien.ts';

const LO_REVISA = 'lo revisa contra la evidencia y la norma y te contesta aquí.';

export function pieDeOtra({ deOtra, dondeSeDecide, puedo }: PendienteEnPantalla): string {
  if (dondeSeDecide) return dondeSeDecide;
  if (!puedo.escribir) return `Es una copia para revisar: se contesta en ${deOtra.compuDe}.`;
  const asi = puedo.asi ? `“Así” regresa a ${deOtra.compuDe}, que lo aplica. ` : '';
  return `${asi}“Platicarlo” le escribe a su asistente: ${LO_REVISA}`;
}

/** De quién es, en su hoja. */
export const deCualCompu = ({ deOtra, puedo }: PendienteEnPantalla): string =>
  `${compuDeConMayuscula(deOtra)}${puedo.escribir ? ': lo que contestes regresa allá' : ''}.`;

/** Con la caja abierta. */
export const alEscribirle = ({ deOtra }: PendienteEnPantalla): string =>
  `Le llega al asistente de ${deOtra.compuDe}; si está apagada, al prenderse. L${LO_REVISA.slice(1)}`;

export const contestadoAlla = ({ deOtra }: PendienteEnPantalla): string =>
  `Contestado: lo aplica ${deOtra.compuDe}; si está apagada, al prenderse.`;

export const mandadoAlla = ({ deOtra }: PendienteEnPantalla): string =>
  `Mandado: le llega al asistente de ${deOtra.compuDe}, y su respuesta sale aquí.`;
