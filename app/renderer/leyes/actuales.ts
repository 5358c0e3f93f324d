// Lo último que se supo de las leyes, para todas las pantallas.
import type { LawsState } from '../../comun/leyes/registros.ts';
import type { LibrosQueFaltan } from '../../comun/tutor/textos.ts';

export const leyes: { actuales: LawsState | null } = { actuales: null };

/** Mientras no se sabe, nada se marca. */
export const librosQueFaltan = (): LibrosQueFaltan => ({
  nia: Boolean(leyes.actuales?.sinNia),
  nif: Boolean(leyes.actuales?.sinNif),
});
