// La historia de versiones de una auditoría: un repositorio de git en su carpeta de trabajo. Ahí queda lo que el
// asistente escribe a mano, cada vez que acaba un turno; lo guarda la aplicación, porque sus comandos no escriben en ella.
import { readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises';
import { uptime } from 'node:os';
import { join } from 'node:path';
import { puerta } from '../../../../cimientos/carpetas/principal/puerta.ts';
import { correr } from '../programa/claude.ts';
import type { Equipo } from '../programa/equipo.ts';

// En una compu donde nadie configuró git, sin nombre ni correo no se guardaría ninguna versión.
const CORREO = 'varemo@localhost';
const IDENTIDAD = [
  ['user.name', 'Varemo'],
  ['user.email', CORREO],
];
const TOPE = 15_000;
const TOPE_LINUX = 60_000;
const DIEZ_MINUTOS = 10 * 60_000;

const sinFallar = <T>(promesa: Promise<T>, si: T): Promise<T> => promesa.catch(() => si);

/**
 * Si la compu se apagó mientras git guardaba, deja puesto su candado y ya no se puede guardar nada.
 * Se quita el que nadie puede estar usando, y sólo en un repositorio hecho aquí.
 */
async function quitarCandados(git: string): Promise<void> {
  const config = await sinFallar(readFile(join(git, 'config'), 'utf8'), '');
  if (!config.includes(CORREO)) return;
  const abandonado = Date.now() - Math.min(uptime() * 1000, DIEZ_MINUTOS);
  for (const carpeta of [git, join(git, 'refs', 'heads')])
    for (const nombre of await sinFallar(readdir(carpeta), [])) {
      const candado = join(carpeta, nombre);
      if (nombre.endsWith('.lock') && (await stat(candado)).mtimeMs < abandonado) await rm(candado);
    }
}

const gitDe =
  (trabajo: string, equipo: Equipo, entorno: NodeJS.ProcessEnv) =>
  async (...args: string[]): Promise<void> => {
    const tope = equipo.linux.activo() ? TOPE_LINUX : TOPE;
    // Si a la aplicación la abrió git, sus variables apuntan a otro repositorio.
    const suyo = { ...entorno, GIT_DIR: undefined, GIT_WORK_TREE: undefined };
    const { codigo } = await correr(equipo, 'git', ['-C', trabajo, ...args], suyo, tope);
    if (codigo !== 0) throw new Error(`git ${args[0]} no se pudo.`);
  };

/** En una Mac sin las herramientas de Apple, `git` es una ventana que pide instalarlas: saldría cada vez que se abre una auditoría. */
const hayGit = async (equipo: Equipo, entorno: NodeJS.ProcessEnv): Promise<boolean> =>
  equipo.sistema.plataforma !== 'darwin' ||
  (await correr(equipo, 'xcode-select', ['-p'], entorno, TOPE)).codigo === 0;

async function crear(trabajo: string, equipo: Equipo, entorno: NodeJS.ProcessEnv): Promise<void> {
  const git = gitDe(trabajo, equipo, entorno);
  // Se arma aparte y se pone completo: a medias ya no se volvería a intentar.
  const aparte = '.git.nuevo';
  const provisional = join(trabajo, aparte);
  try {
    await rm(provisional, { recursive: true, force: true });
    await git('init', '-q', aparte);
    for (const dato of IDENTIDAD) await git('-C', aparte, 'config', ...dato);
    const ignora = join(trabajo, '.gitignore');
    if (!(await puerta.datos(ignora))) await writeFile(ignora, 'tmp/\n', { flag: 'wx' });
    await rename(join(provisional, '.git'), join(trabajo, '.git'));
  } finally {
    await rm(provisional, { recursive: true, force: true });
  }
}

/** Contesta si la creó. Sin git en la compu no pasa nada. */
export async function preparar(
  trabajo: string | null,
  equipo: Equipo,
  entorno: NodeJS.ProcessEnv,
): Promise<boolean> {
  if (!trabajo) return false;
  const git = join(trabajo, '.git');
  try {
    // Si su carpeta no contesta se sabe aquí, y ya no se toca.
    if (await puerta.datos(git)) {
      await quitarCandados(git);
      return false;
    }
    if (!(await hayGit(equipo, entorno))) return false;
    await crear(trabajo, equipo, entorno);
    return true;
  } catch {
    return false;
  }
}

/** Lo que escribe a mano, además de sus notas. Cada registro guarda aparte cómo estaba. */
const SUYO = ['instructivos', '_PLANTILLAS PREDETERMINADAS'];
/** Con esto, git correría un programa que alguien dejó puesto en la auditoría, ahí o en otro archivo que también leería. */
const CORRE_ALGO = /filter|include|worktreeconfig|fsmonitor|hook|textconv|gpg/i;
const SIN_GANCHOS = [
  // Un nombre es ése: «:!a.md» sería todo lo demás.
  '--literal-pathspecs',
  '-c',
  'core.hooksPath=/dev/null',
  '-c',
  'core.fsmonitor=false',
  // Quien firma sus propias versiones no firma éstas: nadie le pediría su clave.
  '-c',
  'commit.gpgSign=false',
];

/** De un repositorio que alguien dejó adentro, git correría lo que ése diga. Más abajo no se busca: una liga puede dar vueltas. */
async function traeOtro(carpeta: string, hondo = 5): Promise<boolean> {
  for (const una of await puerta.listar(carpeta)) {
    if (una.nombre.toLowerCase() === '.git') return true;
    if (una.carpeta && (hondo === 0 || (await traeOtro(join(carpeta, una.nombre), hondo - 1))))
      return true;
  }
  return false;
}

async function guardar(trabajo: string, equipo: Equipo, entorno: NodeJS.ProcessEnv): Promise<void> {
  const config = await puerta.leer(join(trabajo, '.git', 'config'));
  // El repositorio que alguien más hizo es cosa suya.
  if (!config?.includes(CORREO) || CORRE_ALGO.test(config)) return;
  // Con éste, la que git lee es la de otra carpeta.
  if (await puerta.datos(join(trabajo, '.git', 'commondir'))) return;
  const hay = await puerta.listar(trabajo);
  // La carpeta que no se deja revisar no se guarda, y lo demás sí.
  const suyos: string[] = [];
  for (const { nombre, carpeta } of hay)
    if (
      carpeta
        ? SUYO.includes(nombre) && !(await traeOtro(join(trabajo, nombre)).catch(() => true))
        : /^[^.].*\.md$/i.test(nombre)
    )
      suyos.push(nombre);
  if (suyos.length === 0 || !(await hayGit(equipo, entorno))) return;
  const git = gitDe(trabajo, equipo, entorno);
  // Uno que no se deja leer, como una plantilla abierta en Excel, no impide guardar los demás.
  await git(...SIN_GANCHOS, 'add', '--ignore-errors', '--', ...suyos).catch(() => {});
  await git(...SIN_GANCHOS, 'commit', '-q', '-m', 'Al acabar un turno');
}

const guardando = new Map<string, Promise<void>>();

/** Termina cuando ya se guardó, o se vio que no se puede. De una en una en cada auditoría. */
export function guardarVersion(
  trabajo: string,
  equipo: Equipo,
  entorno: NodeJS.ProcessEnv,
): Promise<void> {
  const esta = (guardando.get(trabajo) ?? Promise.resolve())
    // Sin git, o sin nada nuevo, no hay versión.
    .then(() => guardar(trabajo, equipo, entorno).catch(() => {}));
  guardando.set(trabajo, esta);
  return esta;
}
