/*
 * Checks which texts count as a wait and when its elapsed time is shown. The lists pair accepted
 * phrases with near misses: three dots instead of the ellipsis character, a lowercase start, or
 * words that merely end like a gerund.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { es, lleva } from './espera.ts';

test('reconoce una espera y nada más', () => {
  // 10 characters, 99 letters and the ellipsis make 110, exactly `TOPE`; the last rejected text
  // has 111.
  const justo = `Guardando ${'a'.repeat(99)}…`;
  const esperas = [
    'Guardando…',
    '  Listando\n el legajo…',
    'Armando los papeles…',
    'Armándolo…',
    'Leyéndolas (3 de 8)…',
    'Oyendo…',
    'Un momento…',
    'Sólo un momento, ya casi…',
    'Solo un momento…',
    justo,
  ];
  const otros = [
    'Guardando...',
    'Guardando',
    '¿Guardando…',
    'Cuando acabe…',
    'Fernando…',
    'Recomiendo esperar…',
    'guardando…',
    'Ya guardando…',
    'Guardandoles…',
    'Un momentito…',
    'un momento…',
    'Busca una auditoría…',
    `${justo.slice(0, -1)}a…`,
  ];
  assert.equal(justo.length, 110);
  for (const texto of esperas) assert.equal(es(texto), true, texto);
  for (const texto of otros) assert.equal(es(texto), false, texto);
});

test('dice cuánto lleva desde los 5 segundos', () => {
  // `NaN` fails the `>=` comparison and so yields an empty string.
  const casos: [number, string][] = [
    [4999, ''],
    [Number.NaN, ''],
    [5000, 'lleva 5 s'],
    [59_999, 'lleva 59 s'],
    [60_000, 'lleva 1 min'],
    [3 * 3_600_000, 'lleva 180 min'],
  ];
  for (const [ms, texto] of casos) assert.equal(lleva(ms), texto);
});
