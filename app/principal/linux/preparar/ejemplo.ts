// Lo que se contesta mientras la aplicación se fotografía: nada se prepara ni se reinicia.
import type { linux } from '../../../comun/linux/puente.ts';
import type { Respuestas } from '../../../comun/puente/tabla.ts';

export const ejemplo: Respuestas<typeof linux> = {
  linuxEstado: () => ({
    ...{ activo: false, listo: true, pendiente: null, corriendo: false, avance: null },
  }),
  prepararLinux: () => ({ ok: true }),
  reiniciarCompu: () => false,
  bitacoraLinux: () => ({ ok: true }),
};
