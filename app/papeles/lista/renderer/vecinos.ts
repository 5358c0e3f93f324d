// Lo que las listas de papeles les piden a los temas de más arriba.
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';

export interface VecinosDeLosPapeles {
  /**
   * En la copia de una auditoría que lleva otra compu, lo que se dice de un papel bajo su nombre y lo que se puede
   * hacer con él. `entero`: entre todos los de su rubro. `deApoyo`: junto a lo que se decide con él, que es lo principal.
   */
  enLaCopia: (
    papel: Papel,
    como: { entero: boolean; deApoyo?: boolean },
  ) => { dice: HTMLElement; hace: HTMLElement };
  /** Desde ahí lo aprobó, o le pidió un cambio, y el papel todavía no lo lleva. */
  yaLoDecidio: (papel: Papel) => boolean;
  /** Quien mira revisa la calidad de esa auditoría: sus papeles los aprueba el equipo. */
  revisaLaCalidad: () => boolean;
}

export const { vecinos, poner: ponerVecinosDeLosPapeles } = vecindad<VecinosDeLosPapeles>();
