import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from './archivos.ts';
import { agregarYa, desdeElFinal } from './jsonl.ts';

test('todo renglón se lee entero desde el final, caiga donde caiga el corte de 64 KB', () => {
  const casa = carpetaPasajera();
  for (const largo of [65_530, 65_531, 65_532, 65_533, 65_534, 200_000]) {
    const ruta = join(casa, `${largo}.jsonl`);
    const escritos = ['uno', 'x'.repeat(largo)];
    agregarYa(ruta, escritos);
    const leidos = [...desdeElFinal(ruta)].map(renglon => JSON.parse(renglon));
    assert.ok(leidos.length === 2 && leidos.every((l, i) => l === escritos[1 - i]), `${largo}`);
  }
});
