// El PowerShell de Windows, siempre por aquí.
//
// Nunca se abre suelto (`detached`): así nace sin consola, y sin ella acaba al instante sin correr nada y dice que
// bien. El que deba seguir cuando la aplicación acabe lo abre otro, escondido: Windows sólo se lleva a los que abrió ella.
import { join } from 'node:path';

/** Por su ruta completa: el camino de búsqueda puede traer otro. */
export const rutaDePowerShell = (entorno: NodeJS.ProcessEnv = process.env): string =>
  join(entorno.SystemRoot || 'C:\\Windows', 'System32/WindowsPowerShell/v1.0/powershell.exe');

/**
 * Con esto, uno escondido abre otro que corre ese guion, con su ventana o sin ella, y acaba bien si se pudo. El guion
 * va en el entorno: así cabe entero y no hay nada que citar.
 */
export const pedirOtro = (guion: string, ventana: 'Normal' | 'Hidden') => ({
  args: [
    '-NoProfile',
    '-NonInteractive',
    '-Command',
    `$ErrorActionPreference = 'Stop'; Start-Process -WindowStyle ${ventana} -FilePath "$PSHOME\\powershell.exe" -ArgumentList '-NoLogo -NoProfile -Command Invoke-Expression $env:VAREMO_GUION'`,
  ],
  entorno: { VAREMO_GUION: guion },
});
