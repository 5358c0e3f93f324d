// Lo que contesta la lista de auditorías mientras la aplicación se fotografía.
import type { nucleo } from '../../../cimientos/nucleo/comun/puente.ts';
import { foto } from '../../../cimientos/nucleo/principal/ejemplo.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { ordenar } from './lista.ts';

/** `deVerdad` contesta lo de esta compu. */
export const ejemplo = (
  deVerdad: Pick<Respuestas<typeof nucleo>, 'auditoria' | 'auditorias'>,
): typeof deVerdad => ({
  async auditorias() {
    if (foto.sinAuditorias) return { actual: null, auditorias: [] };
    const { actual, auditorias } = await deVerdad.auditorias();
    const abierta = actual ?? (foto.abierta === null ? null : comoTrabajo(foto.abierta));
    return { actual: abierta, auditorias: ordenar([...auditorias, ...foto.otras]) };
  },
  async auditoria() {
    const una = foto.otras.find(otra => otra.trabajo === foto.abierta);
    const { trabajo, empresa, ejercicio } = una ?? {};
    return trabajo
      ? { trabajo: comoTrabajo(trabajo), alta: { empresa, ejercicios: { [ejercicio!]: {} } } }
      : deVerdad.auditoria();
  },
});
