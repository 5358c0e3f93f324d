// Los programas del plugin como los corre la aplicación, para sus pruebas.
import { execFile, spawnSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { carpetaPasajera } from '../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../app/cimientos/nucleo/principal/lugares.ts';
import { leerSistema } from '../app/cimientos/nucleo/principal/sistema.ts';
import { elegirInterprete } from '../app/cimientos/programas/principal/interprete.ts';
import { leerNegativa, ultimoJson } from '../app/cimientos/programas/principal/respuesta.ts';

const { PYTHON: suyo, PYTHON_ENTORNO } = elegirInterprete(leerSistema(''));
export const PYTHON = suyo!;

export const LLAVE = '5e110'.padEnd(64, '0');
const SELLOS = join(carpetaPasajera(), 'sellos.json');
writeFileSync(SELLOS, JSON.stringify({ llaves: [LLAVE] }));

interface Opciones {
  cwd?: string;
  entrada?: unknown;
  entorno?: NodeJS.ProcessEnv;
  /** La cuenta de quien lo decide, si tiene. Con lo vedado de una sesión en su entorno, no lo pide nadie. */
  cuenta?: object;
  /** La compu es de un despacho: sin esa cuenta no decide nadie. */
  conCuenta?: boolean;
  /** Lo que dijo la nube que es la hora. */
  hora?: string;
  /** En cuántas milésimas lo matan; sólo a uno aparte. */
  muere?: number;
}

const entornoDe = (entorno?: NodeJS.ProcessEnv) => ({
  ...process.env,
  ...PYTHON_ENTORNO,
  PYTHONUTF8: '1',
  PYTHONPATH: join(RAIZ, 'plugin'),
  VAREMO_SELLOS: SELLOS,
  ...entorno,
});

/** Un guion suelto y un gancho leen su entrada como viene; a lo demás antes le va quien lo decide. */
function escrita(
  { entrada, entorno, cuenta, conCuenta, hora }: Opciones,
  args: readonly string[],
): string {
  const dicha = entrada === undefined ? '' : JSON.stringify(entrada);
  const comoViene = args[0] === '-c' || args[0]?.includes('/hooks/');
  if (entorno?.VAREMO_VEDADO || (dicha && comoViene)) return dicha;
  const deLaHora = { hora, hora_de: hora ? 'nube' : 'compu' };
  const persona = { llave: LLAVE, vez: 'v', cuenta, con_cuenta: conCuenta, ...deLaHora };
  return `varemo-persona ${JSON.stringify(persona)}\n${dicha}`;
}

/** En Windows corren dentro de Linux: en `npm run windows`, la prueba que los ocupa se salta sola. */
function exigirPython(): void {
  if (process.platform !== 'win32') return;
  Object.assign(globalThis, { noHay: 'Python: en Windows corre dentro de Linux' });
  throw new Error('Aquí no hay Python.');
}

export function python(args: readonly string[], opciones: Opciones = {}) {
  exigirPython();
  const { cwd, entorno } = opciones;
  const { status, stdout, stderr } = spawnSync(PYTHON, args, {
    cwd,
    encoding: 'utf8',
    input: escrita(opciones, args),
    env: entornoDe(entorno),
  });
  return { codigo: status, salida: stdout + stderr };
}

/** Como `python`, sin detener a la prueba: para un programa que le pregunta a algo que corre en ella. */
export function pythonAparte(
  args: readonly string[],
  dadas: Opciones = {},
): Promise<{ codigo: number | null; salida: string }> {
  exigirPython();
  return new Promise(listo => {
    const muerte = { timeout: dadas.muere ?? 0, killSignal: 'SIGKILL' } as const;
    const opciones = { cwd: dadas.cwd, env: entornoDe(dadas.entorno), ...muerte };
    const hijo = execFile(PYTHON, args, opciones, (_, stdout, stderr) =>
      listo({ codigo: hijo.exitCode, salida: stdout + stderr }),
    );
    // El que acaba sin leer lo que se le escribe contesta igual: lo que dijo es lo que cuenta.
    hijo.stdin!.on('error', () => {}).end(escrita(dadas, args));
  });
}

function leida({ codigo, salida }: { codigo: number | null; salida: string }) {
  const falla = codigo === 0 ? null : leerNegativa(salida).error;
  // biome-ignore lint/suspicious/noExplicitAny: cada prueba sabe qué contesta su programa
  return { falla, dicho: codigo === 0 ? (ultimoJson(salida) as any) : null };
}

const conRuta = (nombre: string, args: readonly string[]) => [
  join(RAIZ, 'plugin/programas', nombre),
  ...args,
];

/** Corre un programa y contesta lo que dijo, ya leído; si falló, su última frase en `falla`. */
export const programa = (nombre: string, args: readonly string[], opciones?: Opciones) =>
  leida(python(conRuta(nombre, args), opciones));

export const programaAparte = async (
  nombre: string,
  args: readonly string[],
  opciones?: Opciones,
) => leida(await pythonAparte(conRuta(nombre, args), opciones));
