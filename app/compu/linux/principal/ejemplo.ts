// Lo que se contesta mientras la aplicación se fotografía: nada se prepara ni se reinicia.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { EstadoDeLinux, linux } from '../comun/puente.ts';

/** Una compu sin Windows; una escena puede poner otra. */
export const foto = {
  estado: {
    activo: false,
    listo: true,
    pendiente: null,
    corriendo: false,
    avance: null,
  } as EstadoDeLinux,
};

export const ejemplo: Respuestas<typeof linux> = {
  linuxEstado: () => foto.estado,
  prepararLinux: () => ({ ok: true }),
  reiniciarCompu: () => false,
  bitacoraLinux: () => ({ ok: true }),
};
