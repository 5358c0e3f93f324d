import assert from 'node:assert/strict';
import test from 'node:test';
import { cuando } from './cuando.ts';
import { hace, horaDeTexto, horaDoce, laHora } from './hora.ts';

test('la hora se escribe de una sola forma', () => {
  assert.equal(horaDoce(new Date(2026, 0, 1, 13, 7)), '1:07 p. m.');
  assert.deepEqual(['00:05', '08:00', '12:00', '23:59', 'pronto'].map(horaDeTexto), [
    '12:05 a. m.',
    '8:00 a. m.',
    '12:00 p. m.',
    '11:59 p. m.',
    'pronto',
  ]);
  assert.deepEqual(['1:31 a. m.', '1', '12:00 p. m.'].map(laHora), [
    'la 1:31 a. m.',
    'la 1',
    'las 12:00 p. m.',
  ]);
});

test('el tiempo pasado se dice en palabras', () => {
  const ahora = new Date(2026, 6, 15, 9).getTime();
  const casos = [
    [-5, 'hace un momento'],
    [0.4, 'hace un momento'],
    [59, 'hace 59 min'],
    [60, 'hace 1 h 0 min'],
    [1439, 'hace 23 h 59 min'],
    [33 * 60 - 1, 'ayer'],
    // El lunes por la tarde, visto el miércoles en la mañana, no fue ayer.
    [39 * 60, 'hace 2 días'],
    [48 * 60, 'hace 2 días'],
  ] as const;
  for (const [minutos, dicho] of casos) assert.equal(hace(ahora - minutos * 60_000, ahora), dicho);
});

test('lo que está por llegar se dice por su día', () => {
  const ahora = new Date(2026, 6, 14, 22).getTime();
  const casos = [
    [new Date(2026, 6, 14, 23, 59), 'hoy a las 11:59 p. m.'],
    [new Date(2026, 6, 15, 1), 'mañana a la 1:00 a. m.'],
    [new Date(2026, 6, 16, 9), 'el jueves 16 de julio a las 9:00 a. m.'],
  ] as const;
  for (const [momento, dicho] of casos) assert.equal(cuando(momento.getTime(), ahora), dicho);
});
