import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type LoQueTrabaja, quienTrabaja } from './trabaja.ts';

test('quién trabaja se dice en palabras, con lo que le falta si sólo son papeles medidos', () => {
  const ahora = Date.now();
  const hace = (lleva: number, minutos: number | null, papel = 'Bancos') => ({
    papel,
    minutos,
    inicio: new Date(ahora - lleva * 60_000).toISOString(),
  });
  const casos: [LoQueTrabaja, lista: string, faltan: number | null, plural: boolean][] = [
    [{}, '', null, false],
    [{ corridas: [hace(13, 25)] }, '“Bancos”', 12, false],
    [{ corridas: [hace(24.8, 25)] }, '“Bancos”', 1, false],
    [{ corridas: [hace(13, 25), hace(1, 8, 'Caja')] }, '“Bancos” y “Caja”', 12, true],
    // Uno que ya se pasó, o que nadie ha medido: no se sabe.
    [{ corridas: [hace(30, 25), hace(1, 8, 'Caja')] }, '“Bancos” y “Caja”', null, true],
    [{ corridas: [hace(1, null)] }, '“Bancos”', null, false],
    [{ corridas: [{}] }, 'un papel', null, false],
    [{ corridas: [1, 2, 3, 4].map(() => hace(13, 25)) }, '4 papeles', 12, true],
    [{ asistente: true, corridas: [hace(13, 25)] }, 'el asistente y “Bancos”', null, true],
    [{ aparte: 2 }, '2 asistentes aparte', null, true],
    [{ leyes: true, sat: true }, 'la bajada de las leyes y la bajada del SAT', null, true],
    [{ legajo: true }, 'el armado del legajo', null, false],
  ];
  for (const [que, lista, faltan, plural] of casos)
    assert.deepEqual(
      quienTrabaja(que, ahora),
      { ocupado: lista !== '', lista, plural, faltan },
      lista,
    );
});
