import assert from 'node:assert/strict';
import { rmSync, writeFileSync } from 'node:fs';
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

test('la que falla entre todas y pasa a solas no detiene; la que sigue fallando, sí', async t => {
  const nombre = `prueba-${process.pid}`;
  t.mock.method(console, 'log', () => {});
  t.after(() => rmSync(resolve('dist', `${nombre}.json`), { force: true }));
  const { correrTodos } = await import(pathToFileURL(resolve('herramientas/pruebas.mjs')).href);
  const veces = new Map<string, number>();
  const correr = async (archivo: string) => {
    const van = (veces.get(archivo) ?? 0) + 1;
    veces.set(archivo, van);
    const bien = archivo === 'buena' || (archivo === 'frágil' && van > 1);
    const cuenta = `ℹ tests 1\nℹ pass ${Number(bien)}\nℹ fail ${Number(!bien)}\n`;
    return {
      bien,
      dicho: bien ? cuenta : `${cuenta}✖ failing tests:\n\ntest at ${archivo}.test.ts:1:1`,
    };
  };
  const corren = (...archivos: string[]) =>
    correrTodos(
      archivos.map(archivo => ({ archivo, grupo: [archivo] })),
      { correr, cuantos: 1, hasta: 1, nombre },
    );
  assert.equal(await corren('buena', 'frágil'), true);
  assert.equal(await corren('buena', 'mala'), false);
  // Una sola no estuvo entre otras.
  veces.clear();
  assert.equal(await corren('frágil'), false);
});
