// Preguntarle algo a Windows. El guion va codificado: en la línea de comandos no hay nada que citar.
import { win32 } from 'node:path';
import type { Sistema } from '../nucleo/sistema.ts';
import { correrCorto } from '../programas/corto.ts';

/** Su salida, o null si no corrió bien o no acabó a tiempo. */
export async function preguntarAWindows(
  { entorno }: Pick<Sistema, 'entorno'>,
  guion: string,
  limite: number,
): Promise<string | null> {
  const windows = entorno.SystemRoot || 'C:\\Windows';
  const programa = win32.join(windows, 'System32\\WindowsPowerShell\\v1.0\\powershell.exe');
  const codificado = Buffer.from(guion, 'utf16le').toString('base64');
  const args = ['-NoProfile', '-NonInteractive', '-EncodedCommand', codificado];
  const { codigo, salida } = await correrCorto(programa, args, limite);
  return codigo === 0 ? salida : null;
}
