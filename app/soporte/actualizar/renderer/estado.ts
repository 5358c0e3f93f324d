// En qué versión va esta compu, como lo dijo por última vez el proceso principal: la página sólo lo pinta.
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { VersionState } from '../comun/registros.ts';

export let versionActual: VersionState | null = null;

type Pintor = (estado: VersionState | null) => void;
const pintores: Pintor[] = [];
export const alPintarVersion = (pintar: Pintor): void => void pintores.push(pintar);

/** Sin estado esconde el aviso de arriba y el letrero. */
export function pintarVersion(estado: VersionState | null = null): void {
  versionActual = estado;
  for (const pintar of pintores) pintar(estado);
}

/** Sin respuesta se queda lo último que se supo. */
export async function revisarVersion(): Promise<void> {
  pintarVersion(await varemo.version().catch(() => versionActual));
}
