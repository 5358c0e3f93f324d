import assert from 'node:assert/strict';
import { test } from 'node:test';
import { arribaPara, medirLugar } from './lugar.ts';

/** Tres mensajes de 300 px en una caja de 400. */
const MENSAJES = [0, 300, 600].map((arriba, i) => [i, { arriba, alto: 300 }] as const);
const en = (arriba: number) => medirLugar({ arriba, alto: 400, total: 900 }, MENSAJES);

test('al cambiar de tamaño se regresa a lo que se leía', () => {
  // Ahora cada uno mide el doble.
  const medir = (i: number) => (i < 3 ? { arriba: i * 600, alto: 600 } : null);
  const casos: [string, number, number][] = [
    ['al final', 500, 1400],
    ['a 4 px del final', 496, 1400],
    ['a media respuesta, la misma parte', 450, 900],
    ['donde empieza uno', 300, 600],
    ['con 1 px del anterior, ya es el que sigue', 299, 599],
  ];
  for (const [que, arriba, esperado] of casos)
    assert.equal(arribaPara(en(arriba), { alto: 400, total: 1800 }, medir), esperado, que);
});

test('sin un lugar al que regresar no se mueve, y nunca pasa de las orillas', () => {
  const caja = { alto: 400, total: 900 };
  assert.equal(
    arribaPara(null, caja, () => null),
    null,
  );
  assert.equal(
    arribaPara({ el: 9, antes: 0 }, caja, () => null),
    null,
  );
  assert.equal(
    arribaPara({ el: 0, antes: 40 }, caja, () => ({ arriba: 0, alto: 9 })),
    0,
  );
  assert.equal(
    arribaPara({ el: 0, antes: 0 }, caja, () => ({ arriba: 800, alto: 9 })),
    500,
  );
  assert.deepEqual(medirLugar({ arriba: 0, alto: 400, total: 100 }, []), { abajo: true });
});
