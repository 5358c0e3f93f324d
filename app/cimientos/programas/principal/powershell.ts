// Preguntarle algo a Windows. El guion va codificado: en la línea de comandos no hay nada que citar.
import { rutaDePowerShell } from '../../../../escritorio/powershell.ts';
import type { Sistema } from '../../nucleo/principal/sistema.ts';
import { correrCorto } from './corto.ts';

/**
 * Lo último de un guion: dice eso en un renglón de JSON. Lo que no es ASCII va escapado: la consola lo
 * cambiaría.
 */
export const enJson = (que: string): string => `
$json = ConvertTo-Json -InputObject ${que} -Compress -Depth 2
[regex]::Replace($json, '[^\\x00-\\x7f]', { param($c) '\\u{0:x4}' -f [int][char]$c.Value })
`;

/** Su salida, o null si no corrió bien o no acabó a tiempo. */
export async function preguntarAWindows(
  { entorno }: Pick<Sistema, 'entorno'>,
  guion: string,
  limite: number,
): Promise<string | null> {
  const codificado = Buffer.from(guion, 'utf16le').toString('base64');
  const args = ['-NoProfile', '-NonInteractive', '-EncodedCommand', codificado];
  const { codigo, salida } = await correrCorto(rutaDePowerShell(entorno), args, limite);
  return codigo === 0 ? salida : null;
}
