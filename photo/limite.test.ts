import assert from 'node:assert/strict';
import { test } from 'node:test';
import { limiteDeEjemplo } from './limite.ts';

test('el límite de ejemplo siempre está vigente, también a media noche', () => {
  for (const hora of [0, 12, 23]) {
    const { semana, cinco, hace } = limiteDeEjemplo(11, 42, new Date(2026, 9, 10, hora, 30));
    assert.deepEqual([semana?.pct, cinco?.pct, hace], [11, 42, null]);
    assert.equal(semana?.renueva, 'el 14 de octubre a las 6 p. m.');
  }
  const tarde = limiteDeEjemplo(11, 42, new Date(2026, 9, 10, 23, 30));
  assert.equal(tarde.cinco?.renueva, 'el 11 de octubre a las 2 a. m.');
});
