import assert from 'node:assert/strict';
import { test } from 'node:test';
import { hastaDondeLlega } from './sistema.ts';

test('de un papel muy adentro se enseña la carpeta más cercana que el Explorador alcanza', () => {
  const equipo = `C:\\OneDrive\\${'e'.repeat(180)}`;
  const justo = `${equipo}\\${'p'.repeat(259 - equipo.length - 1)}`;
  assert.equal(hastaDondeLlega(justo), justo);
  assert.equal(hastaDondeLlega(`${justo}p`), equipo);
  assert.equal(hastaDondeLlega(`${justo}\\Bancos\\Papel.xlsx`), justo);
});
