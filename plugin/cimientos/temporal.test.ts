/*
 * Checks that the Python plugin and the application settle on the same per-user folder inside a
 * given base, and that it ends up private. Each test runs both implementations on one base, so
 * what the first leaves on disk is what the second finds.
 */
import assert from 'node:assert/strict';
import { chmodSync, lstatSync, mkdirSync, readdirSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { carpetaDeLaPersona } from '../../app/cimientos/nucleo/principal/propia.ts';
import { python } from '../de-prueba.ts';

const delPlugin = (casa: string) =>
  python([
    '-c',
    'import sys; from pathlib import Path; from cimientos.temporal import de_la_persona; print(de_la_persona(Path(sys.argv[1])))',
    casa,
  ]).salida.trim();

test('los programas de una persona se encuentran aunque otra cuenta se haya quedado con el nombre de su carpeta', () => {
  const [casa, ajena] = [carpetaPasajera(), carpetaPasajera()];
  const suyo = join(casa, `varemo-${process.getuid?.()}`);
  symlinkSync(ajena, suyo);
  // The plugin goes first and the application must find its folder; further down the order is
  // reversed.
  assert.deepEqual([delPlugin(casa), carpetaDeLaPersona(casa)], [`${suyo}-1`, `${suyo}-1`]);
  assert.equal(lstatSync(`${suyo}-1`).mode & 0o777, 0o700);
  // Nothing was written through the link into the other folder.
  assert.deepEqual(readdirSync(ajena), []);
  // Ya la ocupan: no se cambian a la primera cuando queda libre.
  rmSync(suyo);
  assert.deepEqual([carpetaDeLaPersona(casa), delPlugin(casa)], [`${suyo}-1`, `${suyo}-1`]);

  // Una que alguien abrió a los demás se cierra.
  const otra = carpetaPasajera();
  const abierta = join(otra, `varemo-${process.getuid?.()}`);
  for (const mirar of [delPlugin, carpetaDeLaPersona]) {
    mkdirSync(abierta, { recursive: true });
    // Opened again on each pass, so the second implementation has to close it itself.
    chmodSync(abierta, 0o755);
    assert.equal(mirar(otra), abierta);
    assert.equal(lstatSync(abierta).mode & 0o777, 0o700);
  }
});
