// Los programas del plugin como los corre la aplicación, para sus pruebas.
import { execFile, spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { RAIZ } from '../app/cimientos/nucleo/principal/lugares.ts';
import { leerSistema } from '../app/cimientos/nucleo/principal/sistema.ts';
import { elegirInterprete } from '../app/cimientos/programas/principal/interprete.ts';
import { ultimoJson } from '../app/cimientos/programas/principal/respuesta.ts';

const { PYTHON: suyo, PYTHON_ENTORNO } = elegirInterprete(leerSistema(''));
export const PYTHON = suyo!;

interface Opciones {
  cwd?: string;
  entrada?: unknown;
  entorno?: NodeJS.ProcessEnv;
}

const entornoDe = (entorno?: NodeJS.ProcessEnv) => ({
  ...process.env,
  ...PYTHON_ENTORNO,
  PYTHONUTF8: '1',
  PYTHONPATH: join(RAIZ, 'plugin'),
  ...entorno,
});

const escrita = (entrada: unknown) => (entrada === undefined ? '' : JSON.stringify(entrada));

export function python(args: readonly string[], { cwd, entrada, entorno }: Opciones = {}) {
  const { status, stdout, stderr } = spawnSync(PYTHON, args, {
    cwd,
    encoding: 'utf8',
    input: escrita(entrada),
    env: entornoDe(entorno),
  });
  return { codigo: status, salida: stdout + stderr };
}

/** Como `python`, sin detener a la prueba: para un programa que le pregunta a algo que corre en ella. */
export function pythonAparte(
  args: readonly string[],
  { cwd, entrada, entorno }: Opciones = {},
): Promise<{ codigo: number | null; salida: string }> {
  return new Promise(listo => {
    const opciones = { cwd, env: entornoDe(entorno) };
    const hijo = execFile(PYTHON, args, opciones, (_, stdout, stderr) =>
      listo({ codigo: hijo.exitCode, salida: stdout + stderr }),
    );
    hijo.stdin!.end(escrita(entrada));
  });
}

function leida({ codigo, salida }: { codigo: number | null; salida: string }) {
  const falla = codigo === 0 ? null : (salida.trim().split('\n').at(-1) ?? '');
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
