// Las llaves de esta compu no existen para una sesión: el gancho revisa cada ruta antes de que se abra, pero un comando
// puede cambiar una liga justo en medio.
import { join, resolve } from 'node:path';
import type { Equipo } from '../programa/equipo.ts';

/** La orden que abre la sesión sin ellas. Fuera de Linux se abre como viene: ahí sólo las cuida el gancho. */
export function sinLlaves(orden: string[], plugin: string, { sistema, linux }: Equipo): string[] {
  if (sistema.plataforma !== 'linux' && !linux.activo()) return orden;
  return ['python3', '-I', join(resolve(plugin), 'servidor', 'sin_llaves.py'), ...orden];
}
