import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { EquipoDelPanel } from '../../../equipo/entre_compus/comun/visor.ts';
import { claveDelEquipo, crearAlEquipo } from './crear.ts';

interface Necesita {
  base: Base;
  panel: ElPanel;
  copias: { copiaInicialDe(trabajo: string): Promise<unknown> };
  entreCompus: { delEquipo(trabajo: string): EquipoDelPanel | null };
}

export const alEquipo = (casa: Necesita) => ({
  da: {
    respuestas: crearAlEquipo(casa.panel.enEsta),
    claves: {
      pedirEquipo: claveDelEquipo({
        ...casa.base,
        alta: casa.panel.fuentes.alta,
        avance: casa.panel.fuentes.avance,
        copiaInicialDe: trabajo => casa.copias.copiaInicialDe(trabajo),
        alAcabar: casa.panel.otraVueltaPronto,
        delEquipo: trabajo => casa.entreCompus.delEquipo(trabajo),
      }),
    },
  } satisfies Da,
});
