/*
 * Runs the glossary stored under RAIZ through preparar and encontrar, the pair that locates its
 * words in a text, with sentences that must hit one entry and others that must hit none. A second
 * case reads from a folder that doesn't exist.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { RAIZ } from '../../nucleo/principal/lugares.ts';
import { ver } from '../../texto/comun/comillas.ts';
import { encontrar, ordenados, preparar } from '../comun/glosario.ts';
import { crearGlosario } from './glosario.ts';

test('cada palabra del glosario se lee entera y se encuentra por todas sus formas', async () => {
  const { terminos } = await crearGlosario(RAIZ).glosario();
  assert.ok(terminos.length >= 60);
  assert.equal(ordenados(terminos).length, terminos.length);
  const glosario = preparar(terminos);
  for (const [i, { termino, que_es, formas = [] }] of terminos.entries()) {
    assert.deepEqual([termino, que_es].map(ver), [termino, que_es]);
    for (const forma of formas) {
      // The result must be this entry's index and no other, so a form that also leads to a
      // different entry fails here.
      const hallados = encontrar(`Quedó su ${forma}.`, glosario).map(h => h.i);
      assert.deepEqual(hallados, [i], `${termino}: ${forma}`);
    }
  }
  for (const deOtraCosa of [
    'La corrida de nómina, su ficha bancaria y un cargo a fondo fijo.',
    'Falta acreditar la materialidad de las operaciones: está en el legajo de pólizas.',
  ])
    assert.deepEqual(encontrar(deOtraCosa, glosario), []);
});

test('sin el archivo, el glosario queda vacío', async () => {
  assert.deepEqual(await crearGlosario('/no/hay').glosario(), { terminos: [] });
});
