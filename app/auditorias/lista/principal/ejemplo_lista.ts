// Lo que contesta la lista de auditorías mientras la aplicación se fotografía.
import type { nucleo } from '../../../cimientos/nucleo/comun/puente.ts';
import { foto } from '../../../cimientos/nucleo/principal/ejemplo.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { ordenar } from './lista.ts';

type DeLaLista = 'auditoria' | 'auditorias' | 'cambiarAuditoria' | 'quitarAuditoria';
const esDeEjemplo = (trabajo: string) => foto.otras.some(otra => otra.trabajo === trabajo);

/** `deVerdad` contesta lo de esta compu. */
export const ejemplo = (deVerdad: Pick<Respuestas<typeof nucleo>, DeLaLista>): typeof deVerdad => {
  async function auditorias() {
    if (foto.sinAuditorias) return { actual: null, auditorias: [] };
    const { actual, auditorias } = await deVerdad.auditorias();
    const abierta = actual ?? (foto.abierta === null ? null : comoTrabajo(foto.abierta));
    return { actual: abierta, auditorias: ordenar([...auditorias, ...foto.otras]) };
  }
  return {
    auditorias,
    cambiarAuditoria(trabajo) {
      if (!esDeEjemplo(trabajo)) return deVerdad.cambiarAuditoria(trabajo);
      foto.abierta = trabajo;
      return { ok: true };
    },
    quitarAuditoria(trabajo) {
      if (!esDeEjemplo(trabajo)) return deVerdad.quitarAuditoria(trabajo);
      foto.otras = foto.otras.filter(otra => otra.trabajo !== trabajo);
      return auditorias();
    },
    async auditoria() {
      const una = foto.otras.find(otra => otra.trabajo === foto.abierta);
      const { trabajo, empresa, ejercicio } = una ?? {};
      return trabajo
        ? { trabajo: comoTrabajo(trabajo), alta: { empresa, ejercicios: { [ejercicio!]: {} } } }
        : deVerdad.auditoria();
    },
  };
};
