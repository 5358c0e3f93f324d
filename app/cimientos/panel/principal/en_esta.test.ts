import assert from 'node:assert/strict';
import { test } from 'node:test';
import { hastaVerse } from './en_esta.ts';

test('a quien decidió algo se le contesta cuando el panel ya dice cómo quedó', async () => {
  let seVe = { chip: 'Por decidir' };
  const decidir = hastaVerse(
    async () => {
      setTimeout(() => {
        seVe = { chip: 'No lleva' };
      }, 120);
      return { dicho: {} };
    },
    () => seVe,
  );
  await decidir({}, 'calidad.py', []);
  assert.equal(seVe.chip, 'No lleva');
});
