// Lo que se contesta mientras la aplicación se fotografía: nada se prepara ni se reinicia.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { linux } from '../comun/puente.ts';

export const ejemplo: Respuestas<typeof linux> = {
  linuxEstado: () => ({
    ...{ activo: false, listo: true, pendiente: null, corriendo: false, avance: null },
  }),
  prepararLinux: () => ({ ok: true }),
  reiniciarCompu: () => false,
  bitacoraLinux: () => ({ ok: true }),
};
