// Instalar Claude Code: corre el instalador oficial de Anthropic en su canal estable, y nada más.
import type { ChildProcess } from 'node:child_process';
import { rutaDePowerShell } from '../../../../escritorio/powershell.ts';
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { type Equipo, lanzarEn } from '../../../asistente/sesiones/principal/programa/equipo.ts';
import { lanzar } from '../../../cimientos/programas/principal/lanzar.ts';

// Sin `pipefail`, quedarse sin internet contaría como haberlo instalado. En un solo renglón y sin
// comillas, para que cruce entero a Linux.
const GUION = 'set -o pipefail; curl -fsSL https://claude.ai/install.sh | bash -s stable';
const GUION_WINDOWS =
  "$ErrorActionPreference = 'Stop'; & ([scriptblock]::Create((irm https://claude.ai/install.ps1))) stable";

const NO_ARRANCO = 'No se pudo instalar Claude Code.';
const NO_QUEDO = 'No se pudo instalar Claude Code. Vuelve a intentarlo.';

export type Instalacion = { ok: true } | { error: string };

interface Piezas {
  equipo: Equipo;
  entorno: () => NodeJS.ProcessEnv;
  /** Vuelve a preguntar si Claude Code ya está. */
  estado: () => Promise<ClaudeCodeStatus | null>;
}

function abrirInstalador({ equipo, entorno }: Piezas): ChildProcess {
  const como = { entorno: entorno(), stdio: 'ignore' } as const;
  const windowsSolo = equipo.sistema.plataforma === 'win32' && !equipo.linux.activo();
  return windowsSolo
    ? lanzar(rutaDePowerShell(como.entorno), ['-NoProfile', '-Command', GUION_WINDOWS], como)
    : lanzarEn(equipo, '/bin/bash', ['-c', GUION], como);
}

/** Null si no llegó a arrancar. */
const codigoDe = (piezas: Piezas): Promise<number | null> =>
  new Promise(contestar => {
    try {
      abrirInstalador(piezas)
        .on('error', () => contestar(null))
        .on('exit', codigo => contestar(codigo ?? -1));
    } catch {
      contestar(null);
    }
  });

export async function instalarClaude(piezas: Piezas): Promise<Instalacion> {
  const codigo = await codigoDe(piezas);
  if (codigo === null) return { error: NO_ARRANCO };
  // Que el instalador diga que acabó no basta: tiene que estar.
  const quedo = codigo === 0 && (await piezas.estado())?.instalado !== false;
  return quedo ? { ok: true } : { error: NO_QUEDO };
}
