/*
 * Checks the short phrases that sum up papers and their queue, and how Spanish lists are joined.
 * The cases call the functions directly on made-up papers and runs. What links them is the run id:
 * papers are built with ids that the invented runs repeat.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { enumerar } from '../../texto/comun/enumerar.ts';
import type { Corrida, Papel } from './avance.ts';
import { contar, cuentaRevisar, leyenda, razonCorta, razonDeLaFila, tipoDe } from './estados.ts';

/**
 * { en_fila: 3 } gives three papers whose runs are en_fila-0 to en_fila-2.
 */
const papeles = (estados: Record<string, number>) =>
  Object.entries(estados).flatMap(([estado, n]) =>
    Array.from({ length: n }, (_, i) => ({ estado, corrida: `${estado}-${i}` }) as Papel),
  );

test('por qué espera un papel en la fila', () => {
  // Each row holds the stored type, the stored phrase, the expected short reason and the expected
  // type. Where the type is undefined, it has to come from the phrase.
  const casos: [string | undefined, string | undefined, string, string][] = [
    [
      undefined,
      'Espera: va después de «Conciliación bancaria».',
      'va después de “Conciliación bancaria”',
      'relacion',
    ],
    [undefined, 'Va después de «Conciliación bancaria».', 'espera su turno', 'tope'],
    ['relacion', 'va después de «Bodega "Sur" 2»', 'va después de “Bodega "Sur" 2”', 'relacion'],
    ['energia', 'Esperando la pila', 'espera la luz', 'energia'],
    // Sólo espera a que acabe el que corre.
    ['energia', 'con pila: un papel a la vez', 'espera su turno', 'energia'],
    ['energia', 'con el internet del celular: uno a la vez', 'espera su turno', 'energia'],
    ['energia', undefined, 'espera el internet de la casa', 'energia'],
    [undefined, 'Espera memoria libre para arrancar', 'espera memoria', 'memoria'],
    [
      'cuenta',
      'espera a que tu cuenta de Claude quede lista',
      'espera tu cuenta de Claude',
      'cuenta',
    ],
    [
      'cuenta',
      'espera a que entres otra vez a tu cuenta de Claude, en “Tu cuenta”',
      'espera que entres a tu cuenta de Claude',
      'cuenta',
    ],
    // Con el disco lleno no le toca su turno a nadie.
    ['carpeta', 'ya no hay espacio en el disco de su carpeta', 'espera su carpeta', 'carpeta'],
    ['algo nuevo', 'Ya corren 4 papeles', 'espera su turno', 'algo nuevo'],
  ];
  for (const [tipo, frase, razon, cual] of casos) {
    assert.equal(razonCorta(tipo, frase), razon);
    assert.equal(tipoDe({ espera_tipo: tipo, espera: frase } as Corrida), cual);
  }
});

test('cada papel se cuenta una vez, y la leyenda dice la razón de la fila si es una sola', () => {
  const todos = papeles({ listo: 2, revisado: 1, en_fila: 3, por_corregir: 1, inventado: 1 });
  const fila = (tipo: string) =>
    [0, 1, 2].map(i => ({ id: `en_fila-${i}`, estado: 'en_fila', espera_tipo: tipo }) as Corrida);
  const cuenta = contar(todos);
  // The 2 "listo" and 1 "revisado" add up to 3 finished, and the unknown state lands in "por
  // hacer", so all 8 papers are still counted.
  assert.deepEqual(
    leyenda(cuenta, razonDeLaFila(todos, fila('memoria'))).map(una => una.texto),
    ['3 terminados', '1 por corregir', '3 en fila · esperan memoria', '1 por hacer'],
  );
  // One of the three queued papers has no run here, so no single reason covers the whole queue.
  assert.equal(razonDeLaFila(todos, fila('memoria').slice(1)), null);
  // Two wait for memory and one for its turn: mixed reasons give none.
  assert.equal(razonDeLaFila(todos, [...fila('memoria').slice(1), fila('tope')[0]!]), null);
});

test('lo que queda para revisar y lo que se enumera', () => {
  assert.deepEqual(cuentaRevisar(papeles({ listo: 25, por_corregir: 4 })), {
    tono: 'azul',
    texto: '25 listos · 4 por corregir',
  });
  assert.deepEqual(cuentaRevisar(papeles({ por_corregir: 4 })), {
    tono: 'warn',
    texto: '4 por corregir',
  });
  assert.equal(
    enumerar(['“Arqueo”', '“Caja”', '“Inventarios”']),
    '“Arqueo”, “Caja” e “Inventarios”',
  );
  // "y" becomes "e" before an i sound, even after a silent h, but "Hielo" starts with a diphthong
  // and keeps "y".
  assert.equal(enumerar(['Agua', 'Hielo']), 'Agua y Hielo');
  assert.equal(enumerar(['Notas', 'Historia clínica']), 'Notas e Historia clínica');
});
