import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { claveDeLasCorrecciones } from './clave.ts';
import { crearCorrecciones } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Nube;
  panel: ElPanel;
}

export const correcciones = ({ base, nube, panel }: Necesita) => ({
  da: {
    respuestas: crearCorrecciones(panel),
    ejemplo,
    claves: {
      correcciones: claveDeLasCorrecciones({
        ...base,
        ...panel.fuentes,
        despacho: nube,
        alAcabar: panel.otraVueltaPronto,
      }),
    },
  } satisfies Da,
});
