import assert from 'node:assert/strict';
import test from 'node:test';
import { conEtiqueta, etiquetaPintada, partesConEtiqueta } from './etiquetas.ts';

test('la etiqueta que abre un renglón queda en negritas', () => {
  const casos = [
    ['Pedir al cliente: la balanza', '**Pedir al cliente:** la balanza'],
    ['*Nota :* va', '**Nota:** va'],
    ['**Nota:** va', '**Nota:** va'],
    ['*Nota: va*', '*Nota: va*'],
    ['Sí: ya está', 'Sí: ya está'],
    ['Ver https: algo', 'Ver https: algo'],
    ['Uno dos tres cuatro cinco seis siete: va', 'Uno dos tres cuatro cinco seis siete: va'],
    ['Hoy, 10:30 en punto', 'Hoy, 10:30 en punto'],
    ['Para destrabar la revisión:', 'Para destrabar la revisión:'],
    [`N${'o'.repeat(59)}: va`, `N${'o'.repeat(59)}: va`],
  ] as const;
  for (const [renglon, formado] of casos) assert.equal(conEtiqueta(renglon), formado);
  assert.equal(conEtiqueta('Pendientes:', true), '**Pendientes:**');
});

test('un texto pintado se parte sin perder sus blancos', () => {
  assert.deepEqual(etiquetaPintada('\n  ¿Quién la lleva: Ana'), {
    antes: '\n  ',
    etiqueta: '¿Quién la lleva:',
    resto: ' Ana',
  });
  assert.equal(etiquetaPintada('  : Ana'), null);
});

test('una nota se parte en sus etiquetas', () => {
  assert.deepEqual(partesConEtiqueta('Van dos. Falta: la balanza. En curso: los mapas.'), [
    { etiqueta: null, texto: 'Van dos.' },
    { etiqueta: 'Falta:', texto: 'la balanza.' },
    { etiqueta: 'En curso:', texto: 'los mapas.' },
  ]);
  assert.deepEqual(partesConEtiqueta('Sin nada'), [{ etiqueta: null, texto: 'Sin nada' }]);
});
