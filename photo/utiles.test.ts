import assert from 'node:assert/strict';
import { existsSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { pythonDeFoto, quitarDeFoto } from './utiles.ts';

const aqui = {
  activo: () => false,
  orden: () => assert.fail('aquí no hay Linux aparte'),
  salidaAWindows: (salida: string) => salida,
};
const LEE = ['-c', 'import sys; print("oí", sys.stdin.read())'];

test('un programa de Python contesta lo que dijo, falla si falla y en Windows corre en Linux', async () => {
  assert.equal(await pythonDeFoto(aqui, LEE, { input: 'algo' }), 'oí algo\n');
  await assert.rejects(pythonDeFoto(aqui, ['-c', 'raise SystemExit(3)']));
  const enLinux = {
    activo: () => true,
    orden: (
      programa: string,
      args: readonly string[] = [],
    ): [string, string[], { entorno: NodeJS.ProcessEnv }] => [
      'env',
      ['DENTRO=si', programa, ...args],
      { entorno: process.env },
    ],
    salidaAWindows: (salida: string) => salida.replace('/mnt/c', 'C:'),
  };
  const dice = ['-c', 'import os; print("/mnt/c", os.environ["DENTRO"])'];
  assert.equal(await pythonDeFoto(enLinux, dice), 'C: si\n');
});

test('lo temporal se quita, y lo que no está no es una falla', async () => {
  const carpeta = mkdtempSync(join(tmpdir(), 'varemo-quitar-'));
  writeFileSync(join(carpeta, 'x'), '');
  await quitarDeFoto(carpeta);
  assert.equal(existsSync(carpeta), false);
  await quitarDeFoto(carpeta);
  await quitarDeFoto(null);
});
