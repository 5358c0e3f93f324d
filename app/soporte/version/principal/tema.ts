import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { HORA } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearAyuda } from './ayuda.ts';
import { ejemplo } from './ejemplo.ts';
import { crearVersiones } from './versiones.ts';

export function version({ base, nube }: { base: Base; nube: Nube }) {
  const { versionNube, revisarVersion } = crearVersiones({ ...base, nube });
  return {
    versionNube,
    revisarVersion,
    da: {
      respuestas: crearAyuda(base.escritorio.abrirConSuPrograma),
      ejemplo,
      // Al abrir la revisa quien cuida la versión de Claude Code, que la necesita.
      ritmo: { cada: [[HORA, revisarVersion]] },
    } satisfies Da,
  };
}
