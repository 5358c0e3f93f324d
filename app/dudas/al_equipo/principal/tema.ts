import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { claveDelEquipo, crearAlEquipo } from './crear.ts';

export const alEquipo = ({ base, panel }: { base: Base; panel: ElPanel }) => ({
  da: {
    respuestas: crearAlEquipo(panel.enEsta),
    claves: { pedirEquipo: claveDelEquipo({ ...base, alAcabar: panel.otraVueltaPronto }) },
  } satisfies Da,
});
