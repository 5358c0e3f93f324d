// Dónde está Claude Code y sus comandos cortos: su versión, si hay sesión, ponerlo al día y el límite
// de uso. De la cuenta sólo se le pregunta a él; nunca se leen sus credenciales.
import { mkdirSync } from 'node:fs';
import { realpath } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import { carpetaDeLaPersona } from '../../../../cimientos/nucleo/principal/propia.ts';
import { oir } from '../../../../cimientos/programas/principal/corto.ts';
import type { ClaudeCodeStatus } from '../../comun/cuenta_lista.ts';
import { leerEvento, type SessionEvent } from '../../comun/eventos.ts';
import { leerUso } from '../../comun/uso.ts';
import { buscarClaude } from './buscar.mjs';
import { type Equipo, lanzarEn } from './equipo.ts';

export const TOPE_INSTALAR = 5 * 60_000;
// La primera vez que se le habla a Linux, arranca su máquina.
const TOPE_LINUX = 90_000;
const TOPE = 20_000;

export interface ResultadoDeComando {
  /** Null si no llegó a contestar: no arrancó, se le acabó el tiempo o el sistema lo terminó. */
  codigo: number | null;
  /** Lo que escribió en su salida, haya acabado bien o mal. */
  salida: string;
  /** Se le acabó el tiempo. */
  tarde: boolean;
}

export type { ClaudeCodeStatus };

export type LecturaDeUso = { type: 'uso_texto'; texto: string } | SessionEvent;

/** El programa de Claude Code, o null. */
export function rutaClaude({ sistema, linux }: Equipo): string | null {
  if (!linux.activo()) return buscarClaude(sistema);
  return linux.listo() ? `${linux.cuenta().casa}/.local/bin/claude` : null;
}

/** En Windows, espera a saber si Linux está listo. */
export async function linuxSabido({ linux }: Equipo): Promise<void> {
  if (linux.activo()) await linux.revisar();
}

/** Donde corren los comandos cortos, para que ninguno ande en las carpetas de la persona. */
export function carpetaNeutra({ sistema }: Equipo): string {
  try {
    const carpeta = join(carpetaDeLaPersona(tmpdir()), 'sin-carpeta');
    mkdirSync(carpeta, { recursive: true, mode: 0o700 });
    return carpeta;
  } catch {
    // Nunca en una donde escriban otros: Claude Code obedece los ajustes que halle donde corre.
    return sistema.datos;
  }
}

/** Corre un comando sin nadie que le conteste; si se pasa de su tope, lo termina. Nunca falla. */
export async function correr(
  equipo: Equipo,
  programa: string,
  args: readonly string[],
  entorno: NodeJS.ProcessEnv,
  tope = equipo.linux.activo() ? TOPE_LINUX : TOPE,
): Promise<ResultadoDeComando> {
  const abrir = () =>
    lanzarEn(equipo, programa, args, {
      cwd: equipo.linux.activo() ? undefined : carpetaNeutra(equipo),
      entorno,
      stdio: ['ignore', 'pipe', 'ignore'],
    });
  const { codigo, ...dicho } = await oir(abrir, tope);
  // Lo que muere dentro de Linux, o wsl.exe si no pudo abrirlo, sale con un número así.
  return { codigo: codigo !== null && codigo > 128 ? null : codigo, ...dicho };
}

/** Null si Linux no llegó a decirlo. */
export async function instalado(
  equipo: Equipo,
  ruta: string | null,
  entorno: NodeJS.ProcessEnv,
  tope?: number,
): Promise<boolean | null> {
  if (!ruta) return false;
  if (!equipo.linux.activo()) return true;
  const { codigo } = await correr(equipo, '/usr/bin/test', ['-x', ruta], entorno, tope);
  return codigo === null ? null : codigo === 0;
}

/** El programa listo para usarse, o null. */
async function ubicar(equipo: Equipo, entorno: NodeJS.ProcessEnv): Promise<string | null> {
  await linuxSabido(equipo);
  const ruta = rutaClaude(equipo);
  return (await instalado(equipo, ruta, entorno)) ? ruta : null;
}

function cuentaDe(salida: string) {
  const datos: unknown = leerEvento(salida) ?? {};
  const texto = (llave: string) => {
    const valor = esRegistro(datos) ? datos[llave] : null;
    return typeof valor === 'string' ? valor : null;
  };
  return { metodo: texto('authMethod'), plan: texto('subscriptionType'), cuenta: texto('orgId') };
}

/** Su renglón de versión; vacío si dijo otra cosa. */
const versionDicha = (salida: string) =>
  /^\s*(\d+(?:\.\d+)+.{0,60})$/m.exec(salida)?.[1]?.trim() ?? '';

/** Null si no llegó a decir si está o si hay cuenta: en una compu apurada no es lo mismo que no tenerla. */
export async function estado(
  equipo: Equipo,
  entorno: NodeJS.ProcessEnv,
  tope?: number,
): Promise<ClaudeCodeStatus | null> {
  await linuxSabido(equipo);
  const ruta = rutaClaude(equipo);
  const esta = await instalado(equipo, ruta, entorno, tope);
  if (esta === null) return null;
  if (!ruta || !esta)
    return {
      instalado: false,
      ...(equipo.linux.activo() && { linux: ruta !== null }),
    };
  const [suVersion, sesion] = await Promise.all([
    correr(equipo, ruta, ['--version'], entorno),
    correr(equipo, ruta, ['auth', 'status'], entorno, tope),
  ]);
  // Si tampoco arranca para decir su versión está dañado, y hay que instalarlo otra vez.
  const arranca = suVersion.codigo !== null || suVersion.tarde;
  if (sesion.codigo === null && arranca) return null;
  return {
    instalado: true,
    version: versionDicha(suVersion.salida),
    // De uno vacío, que se quedó a medio bajar, todo sale bien y sin decir nada.
    conectado: sesion.codigo === 0 && sesion.salida.trim() !== '',
    ...cuentaDe(sesion.salida),
  };
}

export async function version(equipo: Equipo, entorno: NodeJS.ProcessEnv): Promise<string | null> {
  const ruta = await ubicar(equipo, entorno);
  if (!ruta) return null;
  const { codigo, salida } = await correr(equipo, ruta, ['--version'], entorno);
  return codigo === 0 ? salida.trim() : null;
}

/** `instalacionDe` sabe leer, de la ruta verdadera del programa, quién lo instaló. */
export async function instalacion(
  equipo: Equipo,
  instalacionDe: (ruta: string) => 'homebrew' | 'nativa',
): Promise<'homebrew' | 'nativa'> {
  const ruta = equipo.linux.activo() ? null : rutaClaude(equipo);
  if (!ruta) return 'nativa';
  return realpath(ruta).then(instalacionDe, () => 'nativa' as const);
}

const NO_CORRIO: ResultadoDeComando = { codigo: null, salida: '', tarde: false };

export async function ponerAlDia(
  equipo: Equipo,
  entorno: NodeJS.ProcessEnv,
): Promise<ResultadoDeComando> {
  const ruta = await ubicar(equipo, entorno);
  return ruta ? correr(equipo, ruta, ['update'], entorno, TOPE_INSTALAR) : NO_CORRIO;
}

export async function instalarVersion(
  equipo: Equipo,
  entorno: NodeJS.ProcessEnv,
  numero: string,
): Promise<ResultadoDeComando> {
  if (!/^\d{1,4}(\.\d{1,4}){2}$/.test(String(numero))) return NO_CORRIO;
  const ruta = await ubicar(equipo, entorno);
  return ruta
    ? correr(equipo, ruta, ['install', String(numero)], entorno, TOPE_INSTALAR)
    : NO_CORRIO;
}

/** Cuánto lleva la cuenta de su límite. Primero lo que no gasta nada; si no lo dice, lo mínimo. */
export async function uso(
  equipo: Equipo,
  entorno: NodeJS.ProcessEnv,
): Promise<LecturaDeUso | null> {
  const ruta = await ubicar(equipo, entorno);
  if (!ruta) return null;
  const pantalla = await correr(
    equipo,
    ruta,
    ['-p', '/usage', '--no-session-persistence'],
    entorno,
  );
  if (leerUso(pantalla.salida)) return { type: 'uso_texto', texto: pantalla.salida };
  const minima = await correr(
    equipo,
    ruta,
    [
      '-p',
      'Contesta sólo: ok',
      '--output-format',
      'stream-json',
      '--verbose',
      '--model',
      'haiku',
      '--no-session-persistence',
    ],
    entorno,
  );
  const eventos = minima.salida.split('\n').map(leerEvento);
  return eventos.find(ev => ev?.type === 'rate_limit_event') ?? null;
}
