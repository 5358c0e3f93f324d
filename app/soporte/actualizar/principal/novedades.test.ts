import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearActualizacion } from '../../../cimientos/nube/principal/actualizacion.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearNovedades } from './novedades.ts';

test('leer lo nuevo revisa qué versiones hay, sin esperar a un disco que no contesta', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const datos = carpetaPasajera();
  let acabar = () => {};
  const { respuestas } = crearNovedades({
    actual: '0.5.0',
    datos,
    nube: { configNube: async () => null },
    actualizacion: crearActualizacion(datos),
    revisar: () => new Promise<void>(listo => (acabar = listo)),
    alLlegar: () => {},
  });
  const leer = async () => {
    const suyo = { ya: false };
    void Promise.resolve(respuestas.loNuevo()).then(() => (suyo.ya = true));
    await new Promise(setImmediate);
    assert.equal(suyo.ya, false);
    return suyo;
  };
  const revisada = await leer();
  acabar();
  await new Promise(setImmediate);
  const callada = await leer();
  t.mock.timers.tick(5000);
  await new Promise(setImmediate);
  assert.deepEqual([revisada.ya, callada.ya], [true, true]);
});
