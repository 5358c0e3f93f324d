import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { HORA, MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { AbrirDeUna } from '../../../cimientos/rutas/principal/abrir.ts';
import { crearLeyes } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Nube;
  notas: { abrir: AbrirDeUna };
}

export function leyes({ base, nube, notas }: Necesita) {
  const { respuestas, revisarLeyes, compartirMisNormas, trabajo, ...paraVecinos } = crearLeyes({
    ...base,
    nube,
    puerta,
    // Un libro no es una nota de la auditoría, aunque esté en Markdown: lo abre su programa.
    abrir: ruta => notas.abrir(ruta, null),
  });
  return {
    ...paraVecinos,
    bajando: () => trabajo().leyes,
    da: {
      respuestas,
      ejemplo: ejemplo(base.datos, respuestas),
      trabajo,
      ritmo: {
        alAbrir: [
          [12 * SEGUNDO, compartirMisNormas],
          [20 * SEGUNDO, revisarLeyes],
        ],
        cada: [
          [3 * MINUTO, compartirMisNormas],
          [HORA, revisarLeyes],
        ],
        alDespertar: [[30 * SEGUNDO, revisarLeyes]],
      },
    } satisfies Da,
  };
}
