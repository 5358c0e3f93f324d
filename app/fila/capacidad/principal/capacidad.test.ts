import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearCapacidad } from './crear.ts';

test('si alcanza se calcula con el plan de ahora, aunque la fila todavía no lo haya apuntado', async () => {
  let [plan, apuntado] = ['pro', ''];
  const { respuestas } = crearCapacidad({
    trabajos: async () => [],
    sinLeer: async () => [],
    plan: async () => plan,
    escribirCompu: async () => {
      apuntado = plan;
    },
    otraVuelta: () => {},
    programa: async () => ({ codigo: 0, salida: JSON.stringify({ error: `con ${apuntado}` }) }),
  });
  assert.deepEqual(await respuestas.capacidad(), { error: 'con pro' });
  plan = 'ultra';
  assert.deepEqual(await respuestas.capacidad(), { error: 'con ultra' });
});

test('no se dice que alcanza para todas si alguna no se pudo leer', async () => {
  const { respuestas } = crearCapacidad({
    trabajos: async () => [],
    sinLeer: async () => ['Añil'],
    plan: async () => 'ultra',
    escribirCompu: async () => {},
    otraVuelta: () => {},
    programa: async () => ({ codigo: 0, salida: '{"auditorias":[]}' }),
  });
  const dicho = await respuestas.capacidad();
  assert.match(JSON.stringify(dicho), /sin contar Añil, que ahora no se puede leer/);
});
