/*
 * Checks on a real file that a cut-off last line gets its own line break before new records are
 * appended.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from './archivos.ts';
import { agregarYa } from './jsonl.ts';

test('un renglón que la compu dejó a medias no se lleva al que sigue', () => {
  const ruta = join(carpetaPasajera(), 'chat.jsonl');
  writeFileSync(ruta, '{"n":1}\n{"n":');
  agregarYa(ruta, [{ n: 2 }, { n: 3 }]);
  // The broken piece stays, unrepaired, on its own line.
  assert.equal(readFileSync(ruta, 'utf8'), '{"n":1}\n{"n":\n{"n":2}\n{"n":3}\n');
});
