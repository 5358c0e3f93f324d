import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearCelulares } from './crear.ts';

test('que la persona ya tiene un celular, o que ya no, se dice una vez; si no se pudo leer, sigue igual', async () => {
  const dichos: (boolean | null)[] = [];
  let contesta: object = {};
  const celulares = crearCelulares({
    programa: async () => ({ codigo: 0, salida: JSON.stringify(contesta) }),
    hayNube: async () => true,
    cambioLaLlave: () => {},
    avisar: async () => {},
    alCambiarMio: () => dichos.push(celulares.hayMio()),
  });
  const suyo = { id: `cel_${'a'.repeat(32)}`, mio: true, alta: new Date().toISOString() };
  for (contesta of [
    { celulares: [suyo] },
    { celulares: [suyo] },
    { error: 'No contesta.' },
    { celulares: [] },
  ])
    await celulares.revisar();
  assert.deepEqual(dichos, [true, false]);
});
