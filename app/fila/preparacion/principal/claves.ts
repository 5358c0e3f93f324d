// Lo que el panel necesita para decir cuánto puede tardar la preparación. Fuera de ella no se mide nada.
import type { Avance } from '../../../cimientos/panel/comun/avance.ts';
import { deMemoria, type Fuente } from '../../../cimientos/panel/principal/fuentes.ts';
import type { MedidaDePreparacion } from '../comun/panel.ts';
import type { Preparaciones } from './preparacion.ts';

const NINGUNA: readonly MedidaDePreparacion[] = [];

export const clavesDeLaPreparacion = (
  avance: Fuente<Avance | null>,
  { medidasPreparacion, legajoMb }: Pick<Preparaciones, 'medidasPreparacion' | 'legajoMb'>,
) => {
  const mientrasSePrepara =
    <T>(leer: Fuente<T>, nada: T): Fuente<T> =>
    async vuelta =>
      (await avance(vuelta))?.preparacion?.estado === 'en_curso' ? leer(vuelta) : nada;
  return {
    prepMedidas: mientrasSePrepara(
      deMemoria(() => medidasPreparacion()),
      NINGUNA,
    ),
    prepLegajoMb: mientrasSePrepara(deMemoria(legajoMb), null),
  };
};
