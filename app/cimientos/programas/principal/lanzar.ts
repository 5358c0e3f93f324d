// Todo programa que abre la aplicación pasa por aquí: corre sin ventana, un descuido de su entrada
// no tira al proceso principal, y no se queda vivo si a la aplicación la matan de golpe.
import { type ChildProcess, type StdioOptions, spawn } from 'node:child_process';

export interface OpcionesLanzar {
  cwd?: string | undefined;
  entorno?: NodeJS.ProcessEnv | undefined;
  stdio?: StdioOptions | undefined;
  /** Sigue vivo cuando la aplicación se cierra. En Windows queda sin consola: así PowerShell no corre nada. */
  suelto?: boolean;
  /** En Windows, pasa los argumentos tal cual, sin ponerles comillas. */
  talCual?: boolean;
}

// Windows acaba solo con los hijos de un proceso que muere; en los demás los cuida el vigía.
const CON_VIGIA = process.platform !== 'win32';

// El vigía apunta los grupos vivos y espera: cuando su entrada se cierra es que la aplicación ya no
// está, y termina los que queden. Primero por las buenas; a los 2 segundos, a la fuerza.
const VIGIA = `
vivos=' '
while read -r que grupo; do
  case $que in
    +) vivos="$vivos$grupo " ;;
    -) case $vivos in *" $grupo "*) vivos="\${vivos%% $grupo *} \${vivos#* $grupo }" ;; esac ;;
  esac
done
senal() { for grupo in $vivos; do kill -s "$1" -- "-$grupo" 2>/dev/null; done; }
senal TERM
for vez in 1 2 3 4 5 6 7 8 9 10; do
  quedan=' '
  for grupo in $vivos; do kill -s 0 -- "-$grupo" 2>/dev/null && quedan="$quedan$grupo "; done
  vivos=$quedan
  [ "$vivos" = ' ' ] && exit
  sleep 0.2
done
senal KILL`;

const vivos = new Set<number>();
let vigia: ChildProcess | null = null;

function abrirVigia(): ChildProcess {
  const nuevo = spawn('/bin/sh', ['-c', VIGIA], {
    cwd: '/',
    detached: true,
    stdio: ['pipe', 'ignore', 'ignore'],
  });
  const olvidar = () => {
    if (vigia === nuevo) vigia = null;
  };
  nuevo.on('error', olvidar).on('exit', olvidar);
  nuevo.stdin?.on('error', olvidar);
  // Ni el vigía ni su entrada detienen el cierre de la aplicación.
  nuevo.unref();
  (nuevo.stdin as unknown as { unref?: () => void } | null)?.unref?.();
  for (const grupo of vivos) nuevo.stdin?.write(`+ ${grupo}\n`);
  return nuevo;
}

function cuidar(hijo: ChildProcess) {
  const grupo = hijo.pid;
  if (grupo === undefined) return;
  vigia ??= abrirVigia();
  vivos.add(grupo);
  vigia.stdin?.write(`+ ${grupo}\n`);
  // Se da de baja en cuanto acaba: el sistema puede darle su número a otro programa.
  hijo.once('exit', () => {
    vivos.delete(grupo);
    vigia?.stdin?.write(`- ${grupo}\n`);
  });
}

/** Abre un programa, con el entorno de la aplicación si no se da otro. */
export function lanzar(
  programa: string,
  args: readonly string[] = [],
  { cwd, entorno, stdio = 'pipe', suelto, talCual = false }: OpcionesLanzar = {},
): ChildProcess {
  const hijo = spawn(programa, args, {
    stdio,
    windowsHide: true,
    windowsVerbatimArguments: talCual,
    // Cada uno con su grupo, para terminarlo con todo lo que haya abierto.
    detached: CON_VIGIA || suelto === true,
    ...(cwd !== undefined && { cwd }),
    ...(entorno && { env: entorno }),
  });
  // Un programa que no arrancó o que ya cerró su entrada se cuenta por su final, no como un error
  // suelto de la aplicación.
  hijo.on('error', () => {});
  hijo.stdin?.on('error', () => {});
  if (suelto) hijo.unref();
  else if (CON_VIGIA) cuidar(hijo);
  return hijo;
}

/** Termina un programa abierto con `lanzar` y lo que él haya abierto. */
export function terminar(hijo: ChildProcess, senal: NodeJS.Signals = 'SIGTERM'): void {
  if (hijo.pid === undefined || hijo.exitCode !== null || hijo.signalCode !== null) return;
  if (!CON_VIGIA) {
    hijo.kill(senal);
    return;
  }
  try {
    process.kill(-hijo.pid, senal);
  } catch {
    // Acabó en este instante.
  }
}

/** Lo que un programa dejó corriendo al acabar se va con él. */
export function terminarRestos({ pid }: ChildProcess, senal: NodeJS.Signals = 'SIGTERM'): void {
  if (pid === undefined || !CON_VIGIA) return;
  try {
    process.kill(-pid, senal);
  } catch {
    // No dejó nada.
  }
}
