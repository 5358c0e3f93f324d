import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Sellos } from '../../../cimientos/sellos/principal/tema.ts';
import { clavesDeLasVisitas, crearVisitas } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  panel: ElPanel;
  sellos: Sellos;
}

export const visitas = ({ base, panel, sellos }: Necesita) => ({
  da: {
    respuestas: crearVisitas({
      ...base,
      quienFirma: sellos.quienFirma,
      alCambiar: panel.otraVueltaPronto,
    }),
    ejemplo,
    claves: clavesDeLasVisitas(panel.fuentes.avance),
  } satisfies Da,
});
