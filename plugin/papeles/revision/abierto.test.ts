import assert from 'node:assert/strict';
import { closeSync, openSync, writeFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { python } from '../../de-prueba.ts';

const PREGUNTA = `
import sys
from pathlib import Path
from papeles.revision.abierto import abierto
print(abierto(Path(sys.argv[1])))`;

test('lo que dejó abierto un LibreOffice que ya no vive se puede guardar', () => {
  const casa = carpetaPasajera();
  const libro = join(casa, 'Programa ñ.xlsx');
  writeFileSync(libro, 'x');
  const marca = (compu: string) =>
    writeFileSync(
      join(casa, '.~lock.Programa ñ.xlsx#'),
      `Ana,ana,${compu},25.12.2026 05:30,file:///h;`,
    );
  const abierto = () => python(['-c', PREGUNTA, libro]).salida.trim();
  assert.equal(abierto(), 'False');
  marca(hostname());
  const suyo = openSync(libro, 'r+');
  assert.equal(abierto(), 'True');
  closeSync(suyo);
  // Sólo Linux sabe si alguien más lo tiene.
  if (process.platform === 'linux') assert.equal(abierto(), 'False');
  marca('la-de-otra');
  assert.equal(abierto(), 'True');
});
