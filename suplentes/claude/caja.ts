// Los comandos, con los mismos candados que les pone Claude Code: corren encerrados con bubblewrap según
// los ajustes de la sesión y, si un comando falla ahí adentro, se intenta afuera sólo si lo dejan.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, statSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import type { Argumentos } from './argumentos.ts';

interface Ajustes {
  permissions?: { deny?: string[] };
  sandbox?: {
    enabled?: boolean;
    failIfUnavailable?: boolean;
    allowUnsandboxedCommands?: boolean;
    filesystem?: Partial<Record<'denyRead' | 'allowRead' | 'allowWrite' | 'denyWrite', string[]>>;
  };
}

const TOPE = 60_000;
let ajustes: Ajustes = {};
let permitidas: readonly string[] = [];

const hay = (programa: string) =>
  spawnSync('/bin/sh', ['-c', `command -v ${programa}`]).status === 0;

/** Toma los ajustes de la sesión. Contesta por qué no puede abrir, si no puede. */
export function ponerAjustes({ opciones }: Argumentos): string | null {
  const dados = opciones.get('--settings')?.[0] ?? '{}';
  ajustes = JSON.parse(dados.startsWith('{') ? dados : readFileSync(dados, 'utf8'));
  permitidas = opciones.get('--allowedTools') ?? [];
  // El suplente sólo sabe encerrar en Linux: en otra compu no corre comandos.
  if (process.platform !== 'linux') permitidas = permitidas.filter(una => una !== 'Bash');
  const { enabled, failIfUnavailable } = ajustes.sandbox ?? {};
  if (!enabled || process.platform !== 'linux' || (hay('bwrap') && hay('socat'))) return null;
  ajustes.sandbox = { enabled: false };
  return failIfUnavailable ? 'Sandbox required but unavailable.' : null;
}

/** Las que usa sin permiso de nadie. */
const LIBRES = new Set([
  ...['Read', 'Glob', 'Grep', 'Agent', 'Task', 'TaskStop'],
  ...['TaskCreate', 'TaskUpdate', 'TaskList', 'TaskGet'],
]);
const CON_PERMISO = ['Bash', 'Edit', 'NotebookEdit', 'WebFetch', 'Write'];
let negadas: object[] = [];

const quitada = (nombre: string) => ajustes.permissions?.deny?.includes(nombre) ?? false;

/** Las suyas, como las dice al empezar cada turno. */
export const susHerramientas = (): string[] =>
  [...LIBRES, ...CON_PERMISO].filter(nombre => nombre !== 'Task' && !quitada(nombre));

/** Por qué no la puede usar; null si puede. Sin nadie que conteste, la que pediría permiso se niega. */
export function negar(nombre: string, datos: Record<string, unknown>): string | null {
  const existe = LIBRES.has(nombre) || CON_PERMISO.includes(nombre) || nombre.startsWith('mcp__');
  if (!existe || quitada(nombre)) return `No such tool available: ${nombre}`;
  if (LIBRES.has(nombre) || permitidas.includes(nombre)) return null;
  negadas.push({ tool_name: nombre, tool_input: datos });
  return `Claude requested permissions to use ${nombre}, but you haven't granted it yet.`;
}

/** Las que negó en este turno. */
export function tomarNegadas(): object[] {
  const todas = negadas;
  negadas = [];
  return todas;
}

const existentes = (rutas: readonly string[] = []) =>
  rutas.map(ruta => ruta.replace(/^~(?=\/|$)/, homedir())).filter(ruta => existsSync(ruta));

/** Entre una carpeta cerrada y una abierta manda la más honda, así que se montan de arriba abajo. */
function montajes(): string[] {
  const { denyRead, allowRead, allowWrite, denyWrite } = ajustes.sandbox?.filesystem ?? {};
  const escribe = [process.cwd(), process.env.CLAUDE_CODE_TMPDIR ?? tmpdir()];
  escribe.push(...existentes(allowWrite).filter(ruta => !escribe.includes(ruta)));
  const cerrar = (ruta: string) =>
    statSync(ruta).isDirectory() ? ['--tmpfs', ruta] : ['--ro-bind', '/dev/null', ruta];
  const pasos = [
    ...existentes(denyRead).map(ruta => ({ ruta, monta: cerrar(ruta) })),
    ...existentes(allowRead).map(ruta => ({ ruta, monta: ['--ro-bind', ruta, ruta] })),
    ...escribe.map(ruta => ({ ruta, monta: ['--bind', ruta, ruta] })),
    ...existentes(denyWrite).map(ruta => ({ ruta, monta: ['--ro-bind', ruta, ruta] })),
  ];
  return pasos.sort((a, b) => a.ruta.length - b.ruta.length).flatMap(({ monta }) => monta);
}

function correr(programa: string, args: string[]): { bien: boolean; dicho: string } {
  const { status, stdout, stderr } = spawnSync(programa, args, { encoding: 'utf8', timeout: TOPE });
  return { bien: status === 0, dicho: `${stdout ?? ''}${stderr ?? ''}`.trim() };
}

/** Lo que dijo el comando; si falló, es su falla. */
export function correrComando(comando: string): string {
  const orden = ['/bin/sh', '-c', comando];
  const caja = ['--ro-bind', '/', '/', '--dev', '/dev', '--proc', '/proc'];
  const sola = ['--unshare-pid', '--unshare-net', '--die-with-parent'];
  const { enabled, allowUnsandboxedCommands = true } = ajustes.sandbox ?? {};
  const afuera = () => correr(orden[0]!, orden.slice(1));
  let hecho = enabled
    ? correr('bwrap', [...caja, ...montajes(), ...sola, '--chdir', process.cwd(), ...orden])
    : afuera();
  if (!hecho.bien && enabled && allowUnsandboxedCommands) hecho = afuera();
  if (!hecho.bien) throw new Error(hecho.dicho || 'El comando falló.');
  return hecho.dicho;
}
