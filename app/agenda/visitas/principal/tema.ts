import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { clavesDeLasVisitas, crearVisitas } from './crear.ts';

export const visitas = ({ base, panel }: { base: Base; panel: ElPanel }) => ({
  da: {
    respuestas: crearVisitas({ ...base, alCambiar: panel.otraVueltaPronto }),
    claves: clavesDeLasVisitas(panel.fuentes.avance),
  } satisfies Da,
});
