// La caja donde corren los comandos del asistente: Claude Code la arma con lo que trae el sistema. Sin
// ella leerían las carpetas de cualquier cliente, así que no corre ninguno.
import { existsSync, realpathSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { oir } from '../../../../cimientos/programas/principal/corto.ts';
import { carpetaConfig } from '../proceso/rastro.ts';
import { type Equipo, lanzarEn } from '../programa/equipo.ts';
import { abrieronLaCaja } from './ajenos.ts';

/** Las herramientas con que Claude Code corre comandos. */
export const COMANDOS = ['Bash', 'PowerShell', 'Monitor'];

/** Lo que se dice una vez en el chat donde falta la caja. */
export const SIN_CAJA =
  'En esta compu trabajo sin abrir programas por mi cuenta: le falta lo que los mantiene lejos de las carpetas de tus otros clientes.';

// Estar instalada no basta: hay compus que no dejan armarla.
const PROBAR =
  'command -v socat && exec bwrap --ro-bind / / --dev /dev --proc /proc --unshare-net --unshare-pid true';
const LIMITE = 10_000;

/** Lo que un Python ocupa junto a su carpeta de programas: también uno de `venv`, de conda o de pyenv. */
const DE_PYTHON = ['bin', 'lib', 'pyvenv.cfg', 'shims', 'libexec', 'versions', 'version'];

/** Lo que Claude Code ocupa de la casa de la persona para arrancar cada comando. */
export function deClaude(equipo: Equipo, entorno: NodeJS.ProcessEnv): string[] {
  const { sistema, linux } = equipo;
  if (linux.activo()) return [];
  const enLocal = ['bin', 'lib', 'share/claude'].map(una => join(sistema.casa, '.local', una));
  // El Python con que corre los programas del plugin puede vivir ahí.
  const python = (entorno.PATH ?? '').split(delimiter).map(una => join(una, 'python3'));
  const elegido = python.find(una => existsSync(una));
  const dePython = (elegido ? [elegido, realpathSync(elegido)] : []).flatMap(ruta =>
    DE_PYTHON.map(una => join(dirname(ruta), '..', una)),
  );
  const suyas = [
    ...enLocal,
    ...dePython.filter(ruta => discos(equipo).some(casa => ruta.startsWith(`${casa}/`))),
    join(carpetaConfig(entorno, equipo), 'shell-snapshots'),
  ];
  return suyas.filter(carpeta => existsSync(carpeta));
}

export async function hayCaja(equipo: Equipo, entorno: NodeJS.ProcessEnv): Promise<boolean> {
  const { sistema, linux } = equipo;
  if (abrieronLaCaja(equipo)) return false;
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
/** Lo que cualquier programa ocupa para correr. */
const DE_LA_COMPU = [
  '/bin',
  '/dev',
  '/etc',
  '/lib',
  '/proc',
  '/run',
  '/sbin',
  '/sys',
  '/usr',
  '/var/lib',
  '/Applications',
  '/Library',
  '/System',
  '/opt/homebrew',
];

const adentro = (ruta: string, casa: string) => ruta === casa || ruta.startsWith(`${casa}/`);

/**
 * Cada carpeta cerrada deja su nombre en la lista de lo que está montado, que cualquier comando lee: en lugar de las de
 * cada cliente se cierra la más de arriba que las tenga y que no lleve nada de `ocupa`. La que está suelta en una casa
 * puede llamarse como el cliente: ésa sólo se cierra si es de varios, y si no, la cierra su casa.
 */
export function taparJuntas(
  auditorias: readonly (readonly string[])[],
  ocupa: readonly string[],
  casas: readonly string[],
): string[] {
  const suelta = (ruta: string) => casas.includes(dirname(ruta));
  const arriba = (ruta: string) => {
    const pasos = ruta.split('/').slice(1);
    const todas = pasos.map((_, i) => `/${pasos.slice(0, i + 1).join('/')}`);
    const tiene = (una: string) => [...ocupa, ...DE_LA_COMPU, ...casas].some(o => adentro(o, una));
    return todas.find(una => !tiene(una)) ?? ruta;
  };
  const tapan = new Map<string, Set<number>>();
  for (const [i, carpetas] of auditorias.entries())
    for (const una of carpetas.map(arriba)) tapan.set(una, (tapan.get(una) ?? new Set()).add(i));
  return [...tapan].flatMap(([una, de]) => (suelta(una) && de.size < 2 ? [] : [una]));
}

export function discos({ sistema, linux }: Equipo): string[] {
  if (linux.activo()) return ['/mnt'];
  const casas = [sistema.casa, '/Users', '/Volumes', '/home', '/mnt', '/media', '/run/media'];
  return casas.filter(casa => existsSync(casa));
}
