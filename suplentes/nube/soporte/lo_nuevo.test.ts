import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { crearGente } from '../de-prueba.ts';

test('a un despacho se le dice sólo lo que él pidió, y antes de que se publicara', async () => {
  const { nube, pedir } = await crearGente(() => Date.UTC(2026, 9, 12, 18));
  for (const texto of ['Que se escoja la hora', 'Que avise'])
    await pedir('auxiliar', 'POST /v1/comentarios', { tipo: 'sugerencia', texto });
  mkdirSync(nube.publicadas, { recursive: true });
  const una = { titulo: 'Una', version: '0.6.0' };
  const publicado = [
    { ...una, fecha: '2026-10-12', atiende: ['C-002', 'C-900'] },
    { ...una, fecha: '2026-10-11', atiende: ['C-001'] },
    { ...una, fecha: '2026-10-12' },
  ];
  writeFileSync(join(nube.publicadas, 'lo_nuevo.json'), JSON.stringify(publicado));
  const { dicho } = await pedir('titular', 'GET /v1/lo-nuevo');
  assert.deepEqual(dicho.lo_nuevo, [
    { ...una, fecha: '2026-10-12', tuya: true, folios: ['C-002'] },
    { ...una, fecha: '2026-10-11', tuya: false, folios: [] },
    { ...una, fecha: '2026-10-12', tuya: false, folios: [] },
  ]);
});
