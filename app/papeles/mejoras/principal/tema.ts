import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { claveDeLasMejoras, crearMejoras } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

export const mejoras = ({ base, panel }: { base: Base; panel: ElPanel }) => ({
  da: {
    respuestas: crearMejoras({ ...base, enEsta: panel.enEsta, puerta }),
    ejemplo,
    claves: { mejoras: claveDeLasMejoras() },
  } satisfies Da,
});
