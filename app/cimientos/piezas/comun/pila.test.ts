/*
 * Exercises the order of open sheets and the levels derived from it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { capas, Pila } from './pila.ts';

test('la pila sigue el orden en que se abrieron, también si se cierra una de en medio', () => {
  const pila = new Pila();
  // The second `pendiente` changes nothing, because it is already open; it stays below
  // `aclaracion` instead of moving to the front.
  for (const id of ['programa', 'pendiente', 'aclaracion', 'pendiente']) pila.visto(id, true);
  assert.deepEqual(pila.deArribaAbajo('pendiente'), ['aclaracion', 'programa']);
  pila.visto('pendiente', false);
  assert.equal(pila.tope, 'aclaracion');
  assert.equal(pila.debajoDe('aclaracion'), 'programa');
  assert.equal(pila.debajoDe('programa'), null);
  assert.equal(pila.debajoDe('pendiente'), null);
});

test('la última queda al frente y el letrero encima de todas', () => {
  // `nota` has base 50 but follows `comentario` at 58, so it rises to 59.
  const base = (id: string) => ({ letrero: 60, comentario: 58 })[id] ?? 50;
  assert.deepEqual(
    [...capas(['letrero', 'cuenta', 'comentario', 'nota'], base)],
    [
      ['cuenta', 50],
      ['comentario', 58],
      ['nota', 59],
      ['letrero', 60],
    ],
  );
});
