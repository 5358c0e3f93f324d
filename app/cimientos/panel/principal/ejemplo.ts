// Lo que contesta el panel mientras la aplicación se fotografía: el que puso la escena, o ninguno.

import type { Respuestas } from '../../puente/comun/tabla.ts';
import type { panel } from '../comun/puente.ts';
import type { VisorRecord } from '../comun/registro.ts';

export const foto = {
  visor: null as VisorRecord | null,
  /** En lugar del que puso la escena, el de la auditoría que de verdad está abierta. */
  deVerdad: false,
};

export const ejemplo = (deVerdad: () => Promise<VisorRecord | null>): Respuestas<typeof panel> => ({
  visor: () => (foto.deVerdad ? deVerdad() : foto.visor),
  releerVisor: () => {},
});
