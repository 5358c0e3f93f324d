import assert from 'node:assert/strict';
import { test } from 'node:test';
import { conNuevas, pegaTexto } from './adjuntos.ts';

const estados = (desde: number, hasta: number) =>
  Array.from({ length: hasta - desde + 1 }, (_, i) => `/casa/Estado ${desde + i}.pdf`);

test('van diez archivos sin repetir, y de los que no entran se dice cuántos', () => {
  const casos: [string[], (string | null)[], number, string | null][] = [
    [[], estados(1, 12), 10, 'Van 10 archivos por mensaje: quedaron fuera 2. Mándalos en otro.'],
    [
      estados(1, 10),
      estados(9, 11),
      10,
      'Van 10 archivos por mensaje: quedó fuera 1. Mándalo en otro.',
    ],
    [estados(1, 2), estados(2, 3), 3, null],
    [
      [],
      [...estados(1, 1), null],
      1,
      '1 no se pudo agregar: guárdalo en tu compu y súbelo desde ahí.',
    ],
  ];
  for (const [habia, nuevas, quedan, aviso] of casos) {
    const con = conNuevas(habia, nuevas);
    assert.deepEqual([con.rutas.length, con.aviso], [quedan, aviso]);
  }
});

test('de unas celdas se pega su texto; de una captura o unos archivos copiados, los archivos', () => {
  assert.equal(pegaTexto('Bancos\t1,200.00\n', ['image.png']), true);
  assert.equal(pegaTexto('', ['image.png']), false);
  assert.equal(pegaTexto('file:///casa/Acta.pdf', ['Acta.pdf']), false);
});
