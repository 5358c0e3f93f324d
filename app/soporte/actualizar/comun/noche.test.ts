import assert from 'node:assert/strict';
import { test } from 'node:test';
import { textoNoche, ventanaNoche } from '../../../despacho/cuenta/comun/noche.ts';
import { copiaNoche, deMadrugada, nocheDe } from './noche.ts';

test('las dos horas de la noche pueden pasar de un día a otro, y son de la noche en que empezaron', () => {
  const casos: [desde: unknown, hora: number, noche: string | null][] = [
    [22, 21, null],
    [22, 23, '2026-11-09'],
    [22, 0, null],
    [23, 23, '2026-11-09'],
    [23, 0, '2026-11-08'],
    [23, 1, null],
    [0, 1, '2026-11-09'],
    [3, 5, null],
    // La que no se puede escoger es la de siempre.
    [6, 4, '2026-11-09'],
    [null, 6, null],
  ];
  for (const [desde, hora, noche] of casos) {
    const [ahora, ventana] = [new Date(2026, 10, 9, hora, 30), ventanaNoche(desde)];
    const suya = deMadrugada(ahora, ventana) ? nocheDe(ahora, ventana) : null;
    assert.equal(suya, noche, `${desde} a las ${hora}`);
  }
  assert.deepEqual(
    [23, 0, 5].map(desde => textoNoche(ventanaNoche(desde))),
    [
      'de 11 de la noche a 1 de la mañana',
      'de 12 de la noche a 2 de la mañana',
      'de 5 a 7 de la mañana',
    ],
  );
});

test('de la cuenta se guarda la hora sólo si trae algo nuevo', () => {
  const ahora = new Date();
  const dicha = (desde: number, por_omision = false) => ({
    noche_actualizar: { desde, por_omision },
  });
  const antes = { desde: 3, por_omision: true };
  const casos: [unknown, boolean][] = [
    [dicha(3, true), false],
    [dicha(3), true],
    [dicha(22), true],
    [dicha(6), false],
    [{}, false],
    [undefined, false],
  ];
  for (const [datos, guarda] of casos)
    assert.equal(copiaNoche(datos, antes, ahora) !== null, guarda, JSON.stringify(datos));
});
