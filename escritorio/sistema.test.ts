import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { test } from 'node:test';
import { abrirConSuPrograma, hastaDondeLlega } from './sistema.ts';

test('de un papel muy adentro se enseña la carpeta más cercana que el Explorador alcanza', () => {
  const equipo = `C:\\OneDrive\\${'e'.repeat(180)}`;
  const justo = `${equipo}\\${'p'.repeat(259 - equipo.length - 1)}`;
  assert.equal(hastaDondeLlega(justo), justo);
  assert.equal(hastaDondeLlega(`${justo}p`), equipo);
  assert.equal(hastaDondeLlega(`${justo}\\Bancos\\Papel.xlsx`), justo);
});

const soloEnLinux = { skip: process.platform !== 'linux' };

test('no se espera a que la persona cierre lo que abrió', soloEnLinux, async t => {
  const programas = mkdtempSync(join(tmpdir(), 'varemo-programas-'));
  writeFileSync(join(programas, 'xdg-open'), '#!/bin/sh\nsleep 1; exit 1\n', { mode: 0o755 });
  const { PATH } = process.env;
  t.after(() => {
    process.env.PATH = PATH;
    rmSync(programas, { recursive: true });
  });
  process.env.PATH = [programas, PATH].join(delimiter);
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const abrio = abrirConSuPrograma('Papel.xlsx');
  t.mock.timers.tick(10_000);
  assert.equal(await abrio, true);
});
