// Lo último que se supo de las leyes, para todas las pantallas.

import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import type { LibrosQueFaltan } from '../../../cimientos/texto/comun/citas.ts';
import type { LawsState } from '../comun/registros.ts';

export const leyes: { actuales: LawsState | null } = { actuales: null };

/** Los de la compu que lleva lo que se ve. Mientras no se sabe, nada se marca. */
export const librosQueFaltan = (): LibrosQueFaltan =>
  soloVer?.librosQueFaltan ?? {
    nia: Boolean(leyes.actuales?.sinNia),
    nif: Boolean(leyes.actuales?.sinNif),
  };
