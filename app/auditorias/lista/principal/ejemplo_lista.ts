// Lo que contesta la lista de auditorías mientras la aplicación se fotografía.
import type { nucleo } from '../../../cimientos/nucleo/comun/puente.ts';
import { foto } from '../../../cimientos/nucleo/principal/ejemplo.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { comoTrabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { ordenar, porAno } from './lista.ts';

type DeLaLista = 'auditoria' | 'auditorias' | 'cambiarAuditoria' | 'quitarAuditoria';
const esDeEjemplo = (trabajo: string) => foto.otras.some(otra => otra.trabajo === trabajo);

/** `deVerdad` contesta lo de esta compu. */
export const ejemplo = (deVerdad: Pick<Respuestas<typeof nucleo>, DeLaLista>): typeof deVerdad => {
  async function auditorias() {
    if (foto.sinAuditorias) return { actual: null, auditorias: [] };
    const { actual, auditorias } = await deVerdad.auditorias();
    const abierta = foto.otras.find(otra => otra.trabajo === foto.abierta);
    const suya = abierta ? porAno(abierta)[0]!.trabajo : null;
    const otras = foto.otras.flatMap(una => porAno(una));
    return { actual: actual ?? suya, auditorias: ordenar([...auditorias, ...otras]) };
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
        ? {
            trabajo: comoTrabajo(trabajo, ejercicio),
            alta: { empresa, ejercicios: { [ejercicio!]: {} } },
          }
        : deVerdad.auditoria();
    },
  };
};
