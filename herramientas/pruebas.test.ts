import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { test } from 'node:test';
import { pathToFileURL } from 'node:url';
import { carpetaPasajera } from '../app/cimientos/nucleo/principal/archivos.ts';

test('sólo pasa el archivo que acabó sus pruebas y lo dijo', async () => {
  const { correrUno } = await import(pathToFileURL(resolve('herramientas/pruebas.mjs')).href);
  const CASOS: [string, boolean][] = [
    ["test('una', () => {});", true],
    ["test('una', () => {}); test('otra', () => { throw new Error('no'); });", false],
    ["test('una', () => {}); test('sale antes', () => process.exit(0));", false],
    ["test('una', () => {}); test('no acaba', () => new Promise(() => {}));", false],
    ["test('la matan', () => process.kill(process.pid, 'SIGKILL'));", false],
    ["await import('./no_esta.mjs');", false],
    ["describe('sin ninguna', () => {});", false],
  ];
  const casa = carpetaPasajera();
  const pasaron = await Promise.all(
    CASOS.map(async ([pruebas], i) => {
      const archivo = join(casa, `${i}.mjs`);
      writeFileSync(archivo, `import { describe, test } from 'node:test';\n${pruebas}\n`);
      return [pruebas, (await correrUno(archivo)).bien];
    }),
  );
  assert.deepEqual(pasaron, CASOS);
});
