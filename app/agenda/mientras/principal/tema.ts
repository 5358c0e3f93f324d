import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { Fuente } from '../../../cimientos/panel/principal/fuentes.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Limites } from '../../../fila/turnos/principal/limites.ts';
import type { PreguntaAbierta } from '../../teespera/comun/teespera.ts';
import type { Parte } from '../comun/panel.ts';
import { crearMientras } from './crear.ts';

interface Necesita {
  base: Base;
  entreCompus: {
    novedades(trabajo: string, ausencia: number | null): Promise<readonly Parte[]>;
    entendido(trabajo: string): Promise<void>;
  };
  fallas: {
    fallasMandadasDe(trabajo: string): Promise<readonly Parte[]>;
    marcarFallasVistas(trabajo: string): Promise<void>;
  };
  fila: { limites: Pick<Limites, 'leerLimites'> };
  panel: ElPanel;
  tarjetas: { preguntas: Fuente<readonly PreguntaAbierta[] | null> };
}

export function mientras(casa: Necesita) {
  const { base, fila, panel } = casa;
  const { respuestas, clave, revisarAusencia, sigue, contar } = crearMientras({
    ...base,
    limites: fila.limites.leerLimites,
    alHallar: panel.otraVueltaPronto,
    delEquipo: (trabajo, ausencia) => casa.entreCompus.novedades(trabajo, ausencia),
    entendidoDelEquipo: trabajo => casa.entreCompus.entendido(trabajo),
    fallas: trabajo => casa.fallas.fallasMandadasDe(trabajo),
    entendidoDeLasFallas: trabajo => casa.fallas.marcarFallasVistas(trabajo),
  });
  return {
    contar,
    da: {
      respuestas,
      claves: {
        mientras: clave(panel.fuentes.avance, panel.fuentes.corridas, vuelta =>
          casa.tarjetas.preguntas(vuelta),
        ),
      },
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
