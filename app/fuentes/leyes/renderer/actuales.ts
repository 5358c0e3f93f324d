// Lo último que se supo de las leyes, para todas las pantallas.

import type { LibrosQueFaltan } from '../../../cimientos/texto/comun/citas.ts';
import type { LawsState } from '../comun/registros.ts';

export const leyes: { actuales: LawsState | null } = { actuales: null };

/** Mientras no se sabe, nada se marca. */
export const librosQueFaltan = (): LibrosQueFaltan => ({
  nia: Boolean(leyes.actuales?.sinNia),
  nif: Boolean(leyes.actuales?.sinNif),
});
