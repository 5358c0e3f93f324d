// Arma un suplente en un solo archivo que se puede correr, para las pruebas y las medidas.
import { chmodSync } from 'node:fs';
import { join } from 'node:path';
import { RAIZ } from '../app/cimientos/nucleo/principal/lugares.ts';

export async function armarSuplente(nombre: string, carpeta: string): Promise<string> {
  const { build } = await import('esbuild');
  const outfile = join(carpeta, `${nombre}.mjs`);
  await build({
    absWorkingDir: RAIZ,
    entryPoints: [`suplentes/${nombre}/main.ts`],
    outfile,
    bundle: true,
    platform: 'node',
    format: 'esm',
    target: 'node20',
    logLevel: 'error',
  });
  chmodSync(outfile, 0o755);
  return outfile;
}
