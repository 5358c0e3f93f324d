/*
 * Checks with real timers how paciencia shortens and then restores its waiting time.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { paciencia } from './plazo.ts';

test('a quien ya hizo esperar no se le espera en cada clic, hasta que vuelve a contestar', async () => {
  const siLlega = paciencia(2000);
  const en = (ms: number) => pausa(ms, 'dicho');
  assert.equal(await siLlega(new Promise(() => {})), null);
  const tarde = en(1000);
  assert.equal(await siLlega(tarde), null);
  await tarde;
  // 600 ms is enough only because tarde's arrival restored the 2000 ms limit from 300.
  assert.equal(await siLlega(en(600)), 'dicho');
});
