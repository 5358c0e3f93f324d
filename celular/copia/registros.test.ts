import assert from 'node:assert/strict';
import { test } from 'node:test';
import { porSuLlave } from './registros.ts';

test('de la que se mandó con la llave de antes se dice cuándo se verá, o que ya no llega otra', () => {
  const yo = { epoca: 2 };
  assert.equal(porSuLlave({ epoca: 2 }, yo), null);
  assert.match(porSuLlave({ epoca: 1, en_linea: false }, yo)!, /en cuanto se prenda su compu/);
  const quitada = { epoca: 1, en_linea: false, quitada: '2026-10-12' };
  assert.match(porSuLlave(quitada, yo)!, /sólo se abre en tu compu/);
});
