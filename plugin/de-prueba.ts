// Los programas del plugin como los corre la aplicación, para sus pruebas.
import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { RAIZ } from '../app/principal/nucleo/lugares.ts';
import { leerSistema } from '../app/principal/nucleo/sistema.ts';
import { elegirInterprete } from '../app/principal/programas/interprete.ts';
import { ultimoJson } from '../app/principal/programas/respuesta.ts';

const { PYTHON, PYTHON_ENTORNO } = elegirInterprete(leerSistema(''));

interface Opciones {
  cwd?: string;
  entrada?: unknown;
  entorno?: NodeJS.ProcessEnv;
}

export function python(args: readonly string[], { cwd, entrada, entorno }: Opciones = {}) {
  const { status, stdout, stderr } = spawnSync(PYTHON!, args, {
    cwd,
    encoding: 'utf8',
    input: entrada === undefined ? '' : JSON.stringify(entrada),
    env: {
      ...process.env,
      ...PYTHON_ENTORNO,
      PYTHONUTF8: '1',
      PYTHONPATH: join(RAIZ, 'plugin'),
      ...entorno,
    },
  });
  return { codigo: status, salida: stdout + stderr };
}

/** Corre un programa y contesta lo que dijo, ya leído; si falló, su última frase en `falla`. */
export function programa(nombre: string, args: readonly string[], opciones?: Opciones) {
  const { codigo, salida } = python([join(RAIZ, 'plugin/programas', nombre), ...args], opciones);
  const falla = codigo === 0 ? null : (salida.trim().split('\n').at(-1) ?? '');
  // biome-ignore lint/suspicious/noExplicitAny: cada prueba sabe qué contesta su programa
  return { falla, dicho: codigo === 0 ? (ultimoJson(salida) as any) : null };
}
