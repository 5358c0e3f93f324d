import assert from 'node:assert/strict';
import { test } from 'node:test';
import { falta } from './porque.ts';

test('una razón se mide por lo que dice, no por sus blancos', () => {
  for (const [escrito, esRazon] of [
    ['porque sí', false],
    [' \n '.repeat(9), false],
    ['a    b    c    d    e    f', false],
    ['aa  bb  cc  dd  ee', true],
  ] as const)
    assert.equal(falta(escrito) === null, esRazon, escrito);
  assert.equal(falta('no', { corto: true }), 'Escribe por qué, en una línea.');
});
