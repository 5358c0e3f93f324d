import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Limites } from '../../../fila/turnos/principal/limites.ts';
import { crearMientras } from './crear.ts';

interface Necesita {
  base: Base;
  fila: { limites: Pick<Limites, 'leerLimites'> };
  panel: ElPanel;
}

export function mientras({ base, fila, panel }: Necesita) {
  const { respuestas, clave, revisarAusencia, sigue, contar } = crearMientras({
    ...base,
    limites: fila.limites.leerLimites,
    alHallar: panel.otraVueltaPronto,
  });
  return {
    contar,
    da: {
      respuestas,
      claves: { mientras: clave(panel.fuentes.avance, panel.fuentes.corridas) },
      ritmo: {
        alAbrir: [
          [0, revisarAusencia],
          // Si la ventana apenas se estaba enseñando.
          [3 * SEGUNDO, revisarAusencia],
        ],
        cada: [[MINUTO, revisarAusencia]],
      },
      sigueAuditorias: base.foto ? {} : sigue,
    } satisfies Da,
  };
}
