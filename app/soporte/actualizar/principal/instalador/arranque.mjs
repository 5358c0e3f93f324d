// Lo que abre una copia instalada (ahí se llama `abrir.mjs`): la versión que diga `version.json`. La primera vez
// que se abre una nueva espera a que su ventana esté bien; si no llega, regresa a la de antes. Las versiones que
// vienen no lo cambian: por eso es chico y no usa nada de ellas.
import { spawn } from 'node:child_process';
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { isatty } from 'node:tty';
import { fileURLToPath, pathToFileURL } from 'node:url';

const CASA = dirname(fileURLToPath(import.meta.url));
const CUAL = join(CASA, 'version.json');
const VERSIONES = join(CASA, 'versiones');
const DICHO = join(CASA, 'no_abrio.txt');
const VECES = 3;
/** Recién instalada en una compu lenta puede tardar; pasado esto, ya no va a abrir. */
const ESPERA = 180_000;
/** Con esto acaba la que encontró abierta a otra. */
const YA_HAY_OTRA = 3;
/** Así la detiene la persona o el sistema, en Windows con un código: no dice nada de la versión. */
const DETENIDA = ['SIGINT', 'SIGTERM', 'SIGHUP', 'SIGKILL', 0xc000013a, 0x40010004];

/**
 * Windows acaba con lo que abrió un proceso en cuanto él acaba, y éste acaba cuando la nueva ya abrió: ahí se abre
 * suelta, y sin la consola de la que se suelta.
 */
const SUELTA = process.platform === 'win32';
const salidas = [0, 1, 2].map(cual => (SUELTA && isatty(cual) ? 'ignore' : 'inherit'));

function leer() {
  try {
    return Object(JSON.parse(readFileSync(CUAL, 'utf8')));
  } catch {
    return {};
  }
}

function escribir(cual) {
  try {
    writeFileSync(`${CUAL}.tmp`, JSON.stringify(cual), { flush: true });
    renameSync(`${CUAL}.tmp`, CUAL);
  } catch {
    // Sin lugar en el disco se abre igual.
  }
}

const programaDe = version => join(VERSIONES, String(version), 'dist', 'programas', 'main.js');
const hay = version => Boolean(version) && existsSync(programaDe(version));

/** Las que hay, de la más nueva a la más vieja. */
function enDisco() {
  const todas = existsSync(VERSIONES) ? readdirSync(VERSIONES) : [];
  return todas.filter(hay).sort((a, b) => b.localeCompare(a, 'en', { numeric: true }));
}

/** Si se perdió cuál se abría, la más nueva se abre como si apenas llegara: si no abre, sigue la de antes. */
function laQueToca() {
  const dicha = leer();
  if (dicha.abre) return dicha;
  const [abre, antes] = enDisco();
  return { abre, antes, estreno: 0 };
}

/** La que toca o, si no está, la más nueva que haya. */
const elegir = ({ abre, antes }) => [abre, antes, ...enDisco()].find(hay);

async function abrir(version) {
  if (version) return import(pathToFileURL(programaDe(version)).href);
  console.error('A Varemo le faltan archivos: vuelve a instalarlo.');
  process.exit(1);
}

/** Lo que deja dicho la nueva si falla antes de abrir: sin eso sólo se sabría su código. */
function dejarDicho(error) {
  const [primero = '', ...rastro] = String(error?.stack ?? error).split('\n');
  // En qué archivo suyo fue; la carpeta de la compu no se dice.
  const lugar = /[\\/](dist[\\/][\w\\/.-]+:\d+)/.exec(rastro.join('\n'))?.[1];
  try {
    writeFileSync(DICHO, `${primero.slice(0, 160)}${lugar ? ` (${lugar})` : ''}`);
  } catch {
    // Sin lugar en el disco, se queda su código.
  }
}

function loDicho() {
  try {
    return `: ${readFileSync(DICHO, 'utf8')}`;
  } catch {
    return '';
  } finally {
    rmSync(DICHO, { force: true });
  }
}

/** Otro clic ya la está abriendo. */
function vive(proceso) {
  try {
    return process.kill(proceso, 0);
  } catch (error) {
    return error.code === 'EPERM';
  }
}

/** Por qué no abrió, o null si abrió o alguien la cerró antes. */
function estrenar({ abre, estreno }) {
  rmSync(DICHO, { force: true });
  return new Promise(listo => {
    const hijo = spawn(process.execPath, process.argv.slice(1), {
      env: { ...process.env, VAREMO_ESTRENO: abre },
      stdio: [...salidas, 'ipc'],
      detached: SUELTA,
    });
    let tarde = false;
    const reloj = setTimeout(() => {
      tarde = true;
      hijo.kill('SIGKILL');
    }, ESPERA);
    // Con que diga algo: ya abrió.
    hijo.once('message', () => listo(null));
    hijo.once('error', error => listo(error.message));
    hijo.once('exit', (codigo, senal) => {
      clearTimeout(reloj);
      if (tarde) return listo('su ventana no abrió a tiempo');
      const ahora = leer();
      // No se llegó a probar: esa vez no cuenta.
      if (codigo === YA_HAY_OTRA && ahora.quien === process.pid) escribir({ ...ahora, estreno });
      const bien = codigo === 0 || codigo === YA_HAY_OTRA;
      const como = codigo ?? senal;
      listo(bien || DETENIDA.includes(como) ? null : `acabó con ${como}${loDicho()}`);
    });
  });
}

const { VAREMO_ESTRENO: estrena, VAREMO_FOTO: foto, VAREMO_HUMO: humo } = process.env;
delete process.env.VAREMO_ESTRENO;
const cual = laQueToca();
const { abre, antes, estreno } = cual;

if (estrena) {
  process.on('uncaughtExceptionMonitor', dejarDicho);
  await abrir(estrena);
} else if (foto || humo) {
  // Probarla no es estrenarla: no abre su ventana, puede tardar más y nunca se prueba otra en su lugar.
  try {
    // Si ni siquiera carga, no queda lo que se dijo antes.
    if (humo) rmSync(humo, { force: true });
  } catch {
    // La prueba lo escribe encima.
  }
  await abrir(elegir(cual));
} else if (estreno === undefined || !hay(abre) || !hay(antes)) await abrir(elegir(cual));
else {
  // Sólo cuenta el primero de varios clics seguidos.
  const cuenta = !vive(cual.quien);
  const insiste = !cuenta || estreno < VECES;
  if (cuenta && insiste) escribir({ ...cual, estreno: estreno + 1, quien: process.pid });
  const porque = insiste ? await estrenar(cual) : `se detuvo ${VECES} veces antes de abrir`;
  if (porque === null) process.exit();
  const veces = cual.fallo?.version === abre ? cual.fallo.veces + 1 : 1;
  escribir({ abre: antes, fallo: { version: abre, veces, porque } });
  await abrir(antes);
}
