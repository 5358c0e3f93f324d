// Una carpeta de 1 GB en 20,000 archivos, y con qué se compara lo que se hace con ella.
import { execFileSync } from 'node:child_process';
import { leerSistema } from '../app/cimientos/nucleo/principal/sistema.ts';
import { elegirInterprete } from '../app/cimientos/programas/principal/interprete.ts';
import { enMedio } from './medida.ts';

const VECES = 3;
const interprete = elegirInterprete(leerSistema(''));
export const PYTHON = interprete.PYTHON!;
export const { PYTHON_ENTORNO } = interprete;

export const HACER = `
import os, sys
for n in range(20000):
    carpeta = os.path.join(sys.argv[1], f"{n // 2000}", f"{n // 100}")
    os.makedirs(carpeta, exist_ok=True)
    with open(os.path.join(carpeta, f"archivo {n}.pdf"), "wb") as f:
        f.write(os.urandom(50000))`;
export const RECORRER = `
import os, sys
for carpeta, _, nombres in os.walk(sys.argv[1]):
    for nombre in nombres:
        os.stat(os.path.join(carpeta, nombre))`;

export const python = (
  args: readonly string[],
  cwd?: string,
  entorno?: NodeJS.ProcessEnv,
  input = '',
) =>
  execFileSync(PYTHON, args, {
    cwd,
    input,
    env: { ...process.env, ...PYTHON_ENTORNO, ...entorno },
    stdio: 'pipe',
  });

type Como = [cwd?: string, entorno?: NodeJS.ProcessEnv, input?: string];

/** Las dos, una y una, para que a las dos les toque la misma compu. */
export function comparar(nuestra: () => number, suya: () => number): [number, number] {
  const pares = Array.from({ length: VECES }, () => [suya(), nuestra()]);
  return [enMedio(pares.map(p => p[1]!)), enMedio(pares.map(p => p[0]!))];
}

/** Lo que gasta un programa, que no cambia con lo demás que haga la compu. */
const GASTO = `
import resource, subprocess, sys
subprocess.run(sys.argv[1:], check=True, stdout=subprocess.DEVNULL)
suyo = resource.getrusage(resource.RUSAGE_CHILDREN)
print((suyo.ru_utime + suyo.ru_stime) * 1000)`;
export const gasta = (programa: string, args: readonly string[], ...como: Como): number =>
  Number(python(['-c', GASTO, programa, ...args], ...como));

export function tarda(que: () => unknown): number {
  const desde = performance.now();
  que();
  return performance.now() - desde;
}
