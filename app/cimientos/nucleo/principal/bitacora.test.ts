import assert from 'node:assert/strict';
import { test } from 'node:test';
import { Bitacora } from './bitacora.ts';

test('se quedan los últimos 30 renglones, con su hora', () => {
  const bitacora = new Bitacora();
  for (let n = 1; n <= 31; n++) bitacora.anotar(`paso ${n}`, new Date(2026, 0, 5, 9, 5, n));
  bitacora.anotar('   ');
  const lista = bitacora.lista();
  assert.deepEqual(
    [lista.length, lista[0], lista.at(-1)],
    [30, '09:05:02 paso 2', '09:05:31 paso 31'],
  );
});
