/*
 * Hooks Linux into the application's exit and its periodic clock: on exit it lets go of the
 * process holding Linux awake before leaving a guardian for runs still going, and each tick
 * questions again a Linux already known to be ready.
 */
import type { Base } from '../../nucleo/principal/base.ts';
import { MINUTO } from '../../nucleo/principal/reloj.ts';
import type { Da } from '../../nucleo/principal/tema.ts';

export const linux = ({ base }: { base: Base }) => ({
  da: {
    alSalir: [
      base.linux.soltar,
      // Los papeles que se quedan haciendo lo necesitan despierto.
      () => base.linux.activo() && base.linux.mantenerCorridas(true),
    ],
    ritmo: {
      cada: [[MINUTO, () => base.linux.activo() && base.linux.listo() && base.linux.comprobar()]],
    },
  } satisfies Da,
});
