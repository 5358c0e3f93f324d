// La caja donde corren los comandos del asistente: Claude Code la arma con lo que trae el sistema. Sin
// ella leerían las carpetas de cualquier cliente, así que no corre ninguno.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { oir } from '../../../../cimientos/programas/principal/corto.ts';
import { carpetaConfig } from '../proceso/rastro.ts';
import { type Equipo, lanzarEn } from '../programa/equipo.ts';

/** Las herramientas con que Claude Code corre comandos. */
export const COMANDOS = ['Bash', 'PowerShell', 'Monitor'];

/** Lo que se dice una vez en el chat donde falta la caja. */
export const SIN_CAJA =
  'En esta compu trabajo sin abrir programas por mi cuenta: le falta lo que los mantiene lejos de las carpetas de tus otros clientes.';

// Estar instalada no basta: hay compus que no dejan armarla.
const PROBAR =
  'command -v socat && exec bwrap --ro-bind / / --dev /dev --proc /proc --unshare-net --unshare-pid true';
const LIMITE = 10_000;

/** Lo que Claude Code ocupa de la casa de la persona para arrancar cada comando. */
export function deClaude(equipo: Equipo, entorno: NodeJS.ProcessEnv): string[] {
  const { sistema, linux } = equipo;
  if (linux.activo()) return [];
  const deSuInstalador = ['bin', 'share/claude'].map(una => join(sistema.casa, '.local', una));
  const suyas = [...deSuInstalador, join(carpetaConfig(entorno, equipo), 'shell-snapshots')];
  return suyas.filter(carpeta => existsSync(carpeta));
}

export async function hayCaja(equipo: Equipo, entorno: NodeJS.ProcessEnv): Promise<boolean> {
  const { sistema, linux } = equipo;
  if (sistema.plataforma === 'darwin') return true;
  if (sistema.plataforma === 'win32' && !linux.activo()) return false;
  const probar = () =>
    lanzarEn(equipo, '/bin/sh', ['-c', PROBAR], { entorno, stdio: ['ignore', 'pipe', 'ignore'] });
  return (await oir(probar, LIMITE)).codigo === 0;
}

/**
 * Donde la gente guarda lo suyo: de ahí los comandos sólo ven lo de su auditoría. Cerrado entero, tampoco
 * ven la que se agregue mientras trabajan.
 */
export function discos({ sistema, linux }: Equipo): string[] {
  if (linux.activo()) return ['/mnt'];
  const casas = [sistema.casa, '/Users', '/Volumes', '/home', '/mnt', '/media', '/run/media'];
  return casas.filter(casa => existsSync(casa));
}
