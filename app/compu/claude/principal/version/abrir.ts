// Abre la ventana que pone al día a Claude Code: la Terminal en la Mac, PowerShell en Windows.
import { chmod, mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pedirOtro, rutaDePowerShell } from '../../../../../escritorio/powershell.ts';
import type { Sistema } from '../../../../cimientos/nucleo/principal/sistema.ts';
import { lanzar } from '../../../../cimientos/programas/principal/lanzar.ts';
import { type ComoEsta, orden, type QueHacer } from '../../comun/version/tarjeta.ts';
import { guionDe } from './ventana.ts';

const SIN_ORDEN = 'No hay una orden para esta instalación de Claude Code.';
const SIN_POWERSHELL = 'No se pudo abrir PowerShell: intenta otra vez.';
const SIN_GUION = 'No se pudo preparar la orden: intenta otra vez.';
const SIN_TERMINAL = 'No se pudo abrir la Terminal: intenta otra vez.';

interface Piezas {
  sistema: Pick<Sistema, 'datos' | 'entorno'>;
  abrirConSuPrograma: (que: string) => Promise<boolean>;
}

/** En una ventana suya, que sigue aunque la aplicación se cierre. */
const enPowerShell = ({ entorno }: Piezas['sistema'], guion: string): Promise<boolean> => {
  const otro = pedirOtro(guion, 'Normal');
  return new Promise(contestar => {
    try {
      lanzar(rutaDePowerShell(entorno), otro.args, {
        stdio: 'ignore',
        entorno: { ...process.env, ...otro.entorno },
      })
        .on('exit', codigo => contestar(codigo === 0))
        .on('error', () => contestar(false));
    } catch {
      contestar(false);
    }
  });
};

/** Contesta la frase de por qué no se pudo, o null si ya está abierta. */
export async function abrirEnLaTerminal(
  { sistema, abrirConSuPrograma }: Piezas,
  que: QueHacer,
  como: ComoEsta & { version: string | null },
): Promise<string | null> {
  const suya = orden(que, como);
  if (!suya) return SIN_ORDEN;
  const guion = guionDe(que, suya, como.windows);
  if (como.windows) return (await enPowerShell(sistema, guion)) ? null : SIN_POWERSHELL;
  const carpeta = join(sistema.datos, 'terminal');
  const archivo = join(carpeta, 'Poner al día Claude Code.command');
  try {
    await mkdir(carpeta, { recursive: true, mode: 0o700 });
    await writeFile(archivo, guion, { mode: 0o700 });
    // Si ya estaba, conserva los permisos de antes.
    await Promise.all([carpeta, archivo].map(uno => chmod(uno, 0o700)));
  } catch {
    return SIN_GUION;
  }
  return (await abrirConSuPrograma(archivo).catch(() => false)) ? null : SIN_TERMINAL;
}
