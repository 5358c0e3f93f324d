/*
 * Runs a table of folder paths through esCopiaBajada and checks each boolean.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { esCopiaBajada } from './bajada.ts';

test('una carpeta en Descargas es una copia que alguien bajó', () => {
  // Downloads2 must fail: both paths get a closing slash before the prefix check, so a longer
  // sibling name cannot match.
  const casos: [string | null, string, boolean][] = [
    ['/Users/ana/Downloads/Cliente', '/Users/ana/Downloads', true],
    ['/Users/ana/downloads', '/Users/ana/Downloads/', true],
    ['C:\\Users\\Ana\\Downloads\\Cliente', 'C:/Users/Ana/Downloads', true],
    ['/Users/ana/Downloads2/Cliente', '/Users/ana/Downloads', false],
    [null, '/Users/ana/Downloads', false],
  ];
  for (const [carpeta, descargas, es] of casos)
    assert.equal(esCopiaBajada(carpeta, descargas), es, String(carpeta));
});
