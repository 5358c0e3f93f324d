import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Fila } from '../../turnos/principal/crear.ts';
import { crearCapacidad } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  fila: Pick<Fila, 'contestan' | 'escribirCompu' | 'planDeLaCompu'>;
  panel: ElPanel;
}

export function capacidad({ base, fila, panel }: Necesita) {
  const { respuestas, claves, firma } = crearCapacidad({
    programa: base.programa,
    trabajos: fila.contestan,
    plan: fila.planDeLaCompu,
    escribirCompu: fila.escribirCompu,
    otraVuelta: panel.otraVueltaPronto,
  });
  return { firma, da: { respuestas, ejemplo, claves } satisfies Da };
}
