/*
 * Assembles what the improvements part offers: a message maker, plus a `da` bundle of answers,
 * example and keys checked against `Da`. The team and the panel's repaint go in as arrow
 * functions, so each is looked up when called.
 */
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { EquipoDelPanel } from '../../../equipo/entre_compus/comun/visor.ts';
import { mensajeYa } from '../comun/mensajes.ts';
import { claveDeLasMejoras, claveDeLoEnsenado, claveDeLosTapados, crearMejoras } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  panel: ElPanel;
  entreCompus: { delEquipo(trabajo: string): EquipoDelPanel | null };
}

/**
 * `panel.enEsta` is read as soon as this runs, so `panel` must exist by then.
 */
export const mejoras = (casa: Necesita) => ({
  mensajeYa,
  da: {
    respuestas: crearMejoras({ ...casa.base, enEsta: casa.panel.enEsta, puerta }),
    ejemplo,
    claves: {
      mejoras: claveDeLasMejoras(trabajo => casa.entreCompus.delEquipo(trabajo)),
      ensenado: claveDeLoEnsenado,
      tapados: claveDeLosTapados(casa.base.programa, () => casa.panel.otraVueltaPronto()),
    },
  } satisfies Da,
});
