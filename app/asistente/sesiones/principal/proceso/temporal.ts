// La carpeta temporal de una sesión: sólo la lee su dueño, y se borra cuando la sesión acaba. Adentro
// dice de qué aplicación es: lo que dejó una que se cerró de golpe lo borra la siguiente.
import { createHash, randomBytes } from 'node:crypto';
import { mkdirSync, readdirSync, utimesSync, writeFileSync } from 'node:fs';
import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import { leerJson } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { carpetaDeLaPersona } from '../../../../cimientos/nucleo/principal/propia.ts';
import type { Equipo } from '../programa/equipo.ts';

const DUENO = 'dueno.json';
/** Lo que tarda una carpeta recién hecha en decir de quién es. */
const RECIENTE = 60_000;
const UN_ANO = 365 * 24 * 60 * 60;

/** Donde viven todas, como la ven las sesiones; null donde no puede haberlas. */
export function rutaTemporal({ sistema, linux }: Equipo): string | null {
  if (linux.activo()) return `/tmp/varemo-${linux.cuenta().uid}`;
  return sistema.plataforma === 'win32' ? null : carpetaDeLaPersona('/tmp');
}

async function casaTemporal(equipo: Equipo): Promise<string | null> {
  const casa = rutaTemporal(equipo);
  if (casa === null) return null;
  return equipo.linux.activo() ? equipo.linux.carpetaPrivada(casa) : casa;
}

/**
 * `letra` dice de qué es ("c" para las sesiones) y `de`, de qué auditoría. Contesta null donde no puede haberla.
 * Se llama igual cada vez: Claude Code apunta para siempre cada carpeta donde empieza.
 */
export async function temporalPrivado(
  letra: string,
  de: string,
  equipo: Equipo,
): Promise<string | null> {
  const casa = await casaTemporal(equipo);
  if (casa === null) return null;
  // Corta a propósito: con una ruta larga, los comandos de la sesión se van a la carpeta de todos.
  const conNombre = (cual: string) => `${casa}/${letra}-${cual}`;
  const deSiempre = conNombre(createHash('sha256').update(de).digest('hex').slice(0, 8));
  const otra = conNombre(randomBytes(4).toString('hex'));
  const ruta = await hacer(deSiempre, equipo)
    // La de antes todavía no acaba de cerrar.
    .catch(() => hacer(otra, equipo));
  marcarTemporal(ruta, equipo);
  return ruta;
}

async function hacer(suya: string, { linux }: Equipo): Promise<string> {
  if (!linux.activo()) {
    await mkdir(suya, { mode: 0o700 });
    return suya;
  }
  const ruta = linux.aWindows(suya);
  if (await stat(ruta).catch(() => null)) throw new Error('Ya está.');
  return linux.aWindows(await linux.carpetaPrivada(suya));
}

export interface Borradores {
  /** Donde empieza la sesión. */
  suyos: string;
  /** Lo pasajero de Claude Code y de sus comandos. */
  deClaude: string;
}

/** Lo único de esta compu donde escriben los comandos de la sesión. Lo demás de su carpeta temporal no lo tocan. */
export function hacerBorradores(temporal: string): Borradores {
  const borradores = { suyos: join(temporal, 'borradores'), deClaude: join(temporal, 'claude') };
  for (const una of Object.values(borradores)) mkdirSync(una, { mode: 0o700 });
  return borradores;
}

/** Una Mac borra de /tmp lo que nadie toca en tres días: con fecha de más adelante se queda, y la carpeta donde está también. */
function dejar(ruta: string, texto: string): void {
  writeFileSync(ruta, texto, { mode: 0o600 });
  const luego = Date.now() / 1000 + UN_ANO;
  try {
    utimesSync(ruta, luego, luego);
  } catch {
    // En Windows la carpeta es de Linux, que no la borra tan pronto.
  }
}

/** Sus carpetas siguen ahí aunque la sesión pase días abierta sin que nadie le escriba: sin ellas no corre ningún comando. */
export function conservar(temporal: string): void {
  for (const una of readdirSync(temporal, { recursive: true, withFileTypes: true }))
    if (una.isDirectory()) dejar(join(una.parentPath, una.name, '.sigue'), '');
}

/** Apunta de qué aplicación es la carpeta y, en cuanto se sabe, de qué sesión. */
export function marcarTemporal(ruta: string, { sistema }: Equipo, sesion?: string): void {
  dejar(join(ruta, DUENO), JSON.stringify({ datos: sistema.datos, sesion }));
}

/**
 * Borra las que dejó esta aplicación la vez pasada; `alBorrar` recibe la sesión de cada una. Las de otra
 * carpeta de datos las borra la suya, que sabe dónde más dejó rastro.
 */
export async function barrerTemporales(
  letra: string,
  equipo: Equipo,
  alBorrar: (sesion: string) => Promise<void>,
): Promise<void> {
  const casa = await casaTemporal(equipo);
  if (casa === null) return;
  const vista = equipo.linux.activo() ? equipo.linux.aWindows(casa) : casa;
  const barrer = async (ruta: string) => {
    const dueno = await leerJson(join(ruta, DUENO));
    const { datos, sesion } = esRegistro(dueno) ? dueno : {};
    const abandonada =
      datos === undefined
        ? Date.now() - (await stat(ruta)).mtimeMs > RECIENTE
        : datos === equipo.sistema.datos;
    if (!abandonada) return;
    if (typeof sesion === 'string') await alBorrar(sesion);
    await rm(ruta, { recursive: true, force: true });
  };
  const suyas = (await readdir(vista)).filter(nombre => nombre.startsWith(`${letra}-`));
  // La que no se deja borrar no detiene a las demás.
  await Promise.allSettled(suyas.map(nombre => barrer(join(vista, nombre))));
}
