// Los interruptores de la copia mientras la aplicación se fotografía: cambian lo que se ve, y nada sale de la compu.
import { foto as deNube } from '../../../cimientos/nube/principal/ejemplo.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { interruptores, MiAuditoria } from '../comun/puente.ts';

const una = (empresa: string): MiAuditoria => ({
  trabajo: comoTrabajo(`/auditorias/${empresa}`),
  empresa,
  ejercicio: '2026',
  prueba: false,
  manda: true,
});

export const ejemplo: Respuestas<typeof interruptores> = {
  cambiarCopia(prender) {
    deNube.copia = prender;
    return { ok: true, copia: prender };
  },
  mandarCopia: manda => ({ ok: true, manda, espera: deNube.copia === false, siguen: [] }),
  vistasMias: () => [una('Comercializadora del Norte de Querétaro'), una('Hospital San Ángel')],
};
