import assert from 'node:assert/strict';
import { test } from 'node:test';
import { vistaLoNuevo } from './lonuevo.ts';

test('lo nuevo se cuenta con lo que traiga la nube, y sin nada se dice por qué', () => {
  const vista = vistaLoNuevo({
    lista: [
      { titulo: 'Una', fecha: '2026-10-12', tuya: true, folios: ['C-012', 'D-1', 7] },
      { titulo: 'Otra', fecha: '2026-10-12T10:00:00Z', version: '0.6.0' },
      null,
    ],
  });
  const deSiempre = { texto: '', version: null, tuya: false, folios: [] };
  assert.deepEqual(vista, {
    entradas: [
      {
        ...deSiempre,
        titulo: 'Una',
        fecha: '12 de octubre de 2026',
        tuya: true,
        folios: ['C-012'],
      },
      { ...deSiempre, titulo: 'Otra', fecha: '', version: '0.6.0' },
    ],
  });
  assert.deepEqual(
    [null, { sinNube: true as const }, { error: 'No se pudo.' }, { lista: [] }].map(
      leido => Object.keys(vistaLoNuevo(leido))[0],
    ),
    ['nota', 'nota', 'error', 'nota'],
  );
});
