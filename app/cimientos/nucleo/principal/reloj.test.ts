/*
 * Drives the rhythm of the open application with a mocked clock and a test desktop whose events
 * are fired by hand, then feeds crearDespierta a list of hours. In the first test time accumulates
 * from step to step, so the expected lists depend on the earlier ticks.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { EscritorioDePrueba } from './de-prueba.ts';
import { andar, crearDespierta, MINUTO } from './reloj.ts';

test('cada tarea corre a su hora, una a la vez, y recargar la página no la repite', async t => {
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] });
  const prueba = new EscritorioDePrueba();
  const { ventana, escritorio } = prueba;
  const corrio: string[] = [];
  const anotado: string[] = [];
  const tarea = (nombre: string) => async () => void corrio.push(nombre);
  let acaba = () => {};
  const lenta = () => {
    corrio.push('lenta');
    return new Promise<void>(r => (acaba = r));
  };
  const rota = async () => {
    throw new Error('sin disco');
  };
  const pasan = async (ms: number) => {
    t.mock.timers.tick(ms);
    await new Promise(r => setImmediate(r));
    return corrio.splice(0);
  };
  andar(
    {
      alAbrir: [
        [0, tarea('panel')],
        [3000, tarea('red')],
      ],
      cada: [
        [5000, lenta],
        [5000, rota],
      ],
      alDespertar: [[1000, tarea('rutina')]],
    },
    { ventana, escritorio, esperarLinux: async () => {}, anotar: texto => anotado.push(texto) },
  );
  // Nothing from alAbrir is scheduled until the page loads, however much time passes.
  assert.deepEqual(await pasan(1000), []);
  prueba.sucede('cargar');
  assert.deepEqual(await pasan(1), ['panel']);
  prueba.sucede('cargar');
  assert.deepEqual(await pasan(2999), ['red']);
  assert.deepEqual(await pasan(1000), ['lenta']);
  // lenta is still pending at 10,000 ms, so its second turn is skipped.
  assert.deepEqual(await pasan(5000), []);
  acaba();
  await pasan(0);
  prueba.sucede('despertar');
  assert.deepEqual(await pasan(5000), ['rutina', 'lenta']);
  // rota failed at 5000, 10,000 and 15,000 ms and kept its schedule.
  assert.equal(anotado.length, 3);
});

test('la compu está despierta desde que se abrió, o desde que se corrigió su reloj', () => {
  let hora = 0;
  const despierta = crearDespierta(() => hora);
  const dice = [1000, 1004, 1060, 1064, 100, 104].map(minuto => {
    hora = minuto * MINUTO;
    return despierta() / MINUTO;
  });
  // From 1004 to 1060 is 56 minutes, above the limit of 5; from 1064 back to 100 also counts, by
  // absolute difference.
  assert.deepEqual(dice, [1000, 1000, 1060, 1060, 100, 100]);
});
