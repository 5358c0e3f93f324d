/*
 * Checks that the label splits into three pieces that keep their leading spaces, so joining them
 * restores the text, and that missing pieces become empty strings.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { trozosDeLoTuyo } from './pastilla.ts';

test('«Lo tuyo» se parte para poder callar lo de en medio', () => {
  const casos: [string, string[]][] = [
    ['Lo tuyo como encargado · 1 de 6', ['Lo tuyo', ' como encargado', ' · 1 de 6']],
    ['Lo tuyo al revisar', ['Lo tuyo', ' al revisar', '']],
    ['Primeros pasos · 2 de 4', ['Primeros pasos · 2 de 4', '', '']],
  ];
  for (const [texto, trozos] of casos) assert.deepEqual(trozosDeLoTuyo(texto), trozos);
});
