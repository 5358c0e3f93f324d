// La versión de Claude Code que se va a abrir. Preguntarla abre un programa: se recuerda mientras sea el mismo.
import { stat } from 'node:fs/promises';
import { versionDe } from '../../comun/version.ts';
import { rutaClaude, version } from './claude.ts';
import type { Equipo } from './equipo.ts';

const sabidas = new Map<string, Promise<string | null>>();

/** Null si no se supo. */
export async function versionSabida(
  equipo: Equipo,
  entorno: NodeJS.ProcessEnv,
): Promise<string | null> {
  const ruta = rutaClaude(equipo);
  if (!ruta) return null;
  // Dentro de Linux no se ve desde aquí si cambió: a lo más se le habla como a una versión de antes.
  const cambio = await stat(ruta).then(
    datos => datos.mtimeMs,
    () => 0,
  );
  const cual = `${ruta} ${cambio}`;
  let sabida = sabidas.get(cual);
  if (!sabida) {
    sabida = version(equipo, entorno).then(versionDe);
    sabidas.set(cual, sabida);
  }
  const dicha = await sabida;
  if (!dicha) sabidas.delete(cual);
  return dicha;
}
