/*
 * Checks `crearCelulares` without running the real program: each test passes a `programa` that
 * returns prepared JSON, and `ninguna` fills in the remaining pieces with functions that do
 * nothing.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cuentaAtras } from '../comun/codigo.ts';
import { crearCelulares } from './crear.ts';

const ninguna = {
  hayNube: async () => true,
  cambioLaLlave: () => {},
  avisar: async () => {},
  alCambiarMio: () => {},
};

test('con el reloj de la compu adelantado, un código recién pedido todavía sirve', async () => {
  // An hour in the past, so trusting the program's time would show an expired code. The pattern
  // accepts 10:00 or 9 minutes and something, counted from this computer's clock.
  const vence = new Date(Date.now() - 3_600_000).toISOString();
  const { respuestas } = crearCelulares({
    ...ninguna,
    programa: async () => ({ codigo: 0, salida: JSON.stringify({ qr: ['1'], vence, liga: '' }) }),
  });
  const dicho = await respuestas.emparejarCelular();
  assert.ok('vence' in dicho);
  assert.match(cuentaAtras(dicho.vence).texto, /^Vence en (?:10:00|9:\d\d)\./);
});

test('que la persona ya tiene un celular, o que ya no, se dice una vez; si no se pudo leer, sigue igual', async () => {
  const dichos: (boolean | null)[] = [];
  let contesta: object = {};
  const celulares = crearCelulares({
    ...ninguna,
    programa: async () => ({ codigo: 0, salida: JSON.stringify(contesta) }),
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
  // Four readings, two notices: unknown to `true`, a repeat, an error that keeps `true`, and an
  // empty list that gives `false`.
  assert.deepEqual(dichos, [true, false]);
});
