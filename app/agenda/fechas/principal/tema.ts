import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { clavesDeLasFechas, crearFechas } from './crear.ts';

export const fechas = ({ base, panel }: { base: Base; panel: ElPanel }) => ({
  da: {
    respuestas: crearFechas(panel.guardar, panel.datosVisor),
    claves: clavesDeLasFechas({
      ...base,
      alAcabar: panel.otraVueltaPronto,
      avance: panel.fuentes.avance,
    }),
  } satisfies Da,
});
