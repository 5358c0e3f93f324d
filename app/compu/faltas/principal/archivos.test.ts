/*
 * Checks the list of shipped files from writing to use, on a real temporary folder. One test
 * writes the list, reads it back, deletes files and asks what is missing. The steps share that
 * folder, so their order matters: later results count on earlier deletions.
 */
import assert from 'node:assert/strict';
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { escribirLista, faltantes, leerLista } from './archivos.ts';

test('de lo que se apuntó al armar la aplicación se sabe qué falta, y nada de más', async () => {
  const recursos = carpetaPasajera();
  const raices = { windows: join(recursos, 'windows'), plugin: join(recursos, 'plugin') };
  for (const ruta of [
    'windows/preparar_linux.sh',
    'windows/preparar_windows.ps1',
    'plugin/programas/fila.py',
    'plugin/programas/__pycache__/fila.cpython-314.pyc',
    'plugin/.DS_Store',
    'otra/cosa.txt',
  ]) {
    mkdirSync(dirname(join(recursos, ruta)), { recursive: true });
    writeFileSync(join(recursos, ruta), '');
  }
  // Six files were written, but the `.pyc`, `.DS_Store` and the one under `otra` don't count,
  // which leaves 3.
  assert.equal(await escribirLista(recursos), 3);
  const lista = await leerLista(recursos);
  assert.deepEqual(await faltantes(raices, lista, 'win32'), []);
  rmSync(join(recursos, 'plugin', 'programas'), { recursive: true });
  assert.deepEqual(await faltantes(raices, lista, 'win32'), ['plugin/programas/fila.py']);
  assert.deepEqual(await faltantes(raices, lista, 'darwin'), []);

  // Una lista que saldría de sus carpetas no es una lista: se buscan los dos guiones de siempre.
  const archivos = ['windows/../../x', 'plugin\\x', 'otra/cosa.txt', 7];
  // No entry survives the filter, and an empty result is read as null, the same as having no list.
  writeFileSync(join(recursos, 'archivos.json'), JSON.stringify({ version: 1, archivos }));
  assert.equal(await leerLista(recursos), null);
  rmSync(join(recursos, 'windows', 'preparar_linux.sh'));
  assert.deepEqual(await faltantes(raices, null, 'win32'), ['windows/preparar_linux.sh']);
});
