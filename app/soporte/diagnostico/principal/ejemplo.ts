// Lo que se contesta mientras la aplicación se fotografía: un diagnóstico inventado, y nada sale.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { aMano } from '../comun/campos.ts';
import { EJEMPLO_RECIBIDO, ejemplo as inventado } from '../comun/ejemplo.ts';
import type { diagnostico } from '../comun/puente.ts';
import { paraVer, resultado } from '../comun/ver.ts';

export const ejemplo: Respuestas<typeof diagnostico> = {
  verDiagnostico(origen, dicha) {
    const { diagnostico, quitados } = inventado(aMano(origen) ? origen : 'comentario');
    const suyo = { ...diagnostico, ...(dicha && { falla: dicha }) };
    return { ok: true, previa: paraVer(suyo, { quitados, revisor: true }) };
  },
  mandarDiagnostico: () => resultado(EJEMPLO_RECIBIDO),
  avisarDiagnostico: () => true,
};
