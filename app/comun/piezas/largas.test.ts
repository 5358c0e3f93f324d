import assert from 'node:assert/strict';
import { test } from 'node:test';
import * as Largas from './largas.ts';

const panel = { top: 60, bottom: 760 };

test('es largo lo que pasa de dos pantallas', () => {
  assert.equal(Largas.esLarga(1400, 700), false);
  assert.equal(Largas.esLarga(1401, 700), true);
  assert.equal(Largas.esLarga(1401, 0), false);
});

test('los saltos dejan su aire y no pasan del principio', () => {
  assert.equal(Largas.alInicio(-340, 60, 900), 494);
  assert.equal(Largas.alInicio(62, 60, 0), 0);
  assert.equal(Largas.alFinal(1760, 760, 900), 1916);
  assert.equal(Largas.alInicio(0.5, 0, 10), 5);
});

test('un salto que no movería nada está en la orilla', () => {
  const lejos = { top: 66, bottom: 2000 };
  assert.deepEqual(Largas.seccionEnLaOrilla(lejos, panel, 300, 5000), {
    arriba: true,
    abajo: false,
  });
  assert.equal(Largas.seccionEnLaOrilla({ ...lejos, top: 64 }, panel, 300, 5000).arriba, false);
  // La última sección termina pegada al fondo: el panel ya no da para los 16 de aire.
  assert.deepEqual(Largas.seccionEnLaOrilla({ top: -900, bottom: 756 }, panel, 4000, 4000), {
    arriba: false,
    abajo: true,
  });
  assert.deepEqual(Largas.enLaOrilla(1, 900, 300), { arriba: true, abajo: false });
  assert.deepEqual(Largas.enLaOrilla(599, 900, 300), { arriba: false, abajo: true });
});

test('un rubro abierto regresa al último lugar de la persona', () => {
  const bloque = { top: -440, bottom: 3000 };
  const lugar = Largas.lugarEnBloque(bloque, panel.top);
  assert.equal(lugar, 500);
  assert.equal(Largas.lugarEnBloque({ top: 60, bottom: 900 }, panel.top), null);
  assert.equal(Largas.regresaAlBloque(bloque, panel, lugar), false);
  // Más tarde el bloque quedó muy abajo: se vuelve al mismo renglón.
  const abajo = { top: 700, bottom: 4140 };
  assert.equal(Largas.regresaAlBloque(abajo, panel, lugar), true);
  assert.equal(Largas.alBloque(abajo.top, panel.top, 100, lugar), 1240);
  assert.equal(Largas.alBloque(abajo.top, panel.top, 100, null, 62), 672);
});
