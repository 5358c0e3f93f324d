/*
 * Works through the scroll arithmetic with fixed pixel positions, so no page is needed. The cases
 * share a panel from 60 to 760, and their expected numbers include the air left by `AIRE_ARRIBA`
 * and `AIRE_ABAJO`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import * as Largas from './largas.ts';

const panel = { panelArriba: 60, panelAbajo: 760 };

test('es largo lo que pasa de dos pantallas', () => {
  assert.equal(Largas.esLarga(1400, 700), false);
  assert.equal(Largas.esLarga(1401, 700), true);
  assert.equal(Largas.esLarga(1401, 0), false);
});

test('los saltos dejan su aire y no pasan del principio', () => {
  // 900 + (-340 - 60) - 6 = 494; the next case comes to -4 and is clamped to 0.
  assert.equal(Largas.alInicio({ ...panel, seccionArriba: -340, scrollTop: 900 }), 494);
  assert.equal(Largas.alInicio({ ...panel, seccionArriba: 62, scrollTop: 0 }), 0);
  assert.equal(Largas.alFinal({ ...panel, seccionAbajo: 1760, scrollTop: 900 }), 1916);
});

test('un salto que no movería nada está en la orilla', () => {
  const orillas = (seccionArriba: number, seccionAbajo: number, scrollTop: number) =>
    Largas.seccionEnLaOrilla({
      ...panel,
      seccionArriba,
      seccionAbajo,
      scrollTop,
      scrollMaximo: 4000,
    });
  // The jump would go to 300 + 6 - 6 = 300, where the panel already is. Starting at 64 it would go
  // to 298, beyond the one pixel allowed.
  assert.deepEqual(orillas(66, 2000, 300), { arriba: true, abajo: false });
  assert.deepEqual(orillas(64, 2000, 300), { arriba: false, abajo: false });
  // La última sección termina en el fondo: el panel ya no da para los 16 de aire.
  assert.deepEqual(orillas(-900, 756, 4000), { arriba: false, abajo: true });
  assert.deepEqual(Largas.enLaOrilla(1, 900, 300), { arriba: true, abajo: false });
  assert.deepEqual(Largas.enLaOrilla(599, 900, 300), { arriba: false, abajo: true });
});

test('un rubro abierto regresa al último lugar de la persona', () => {
  const bloque = { ...panel, bloqueArriba: -440, bloqueAbajo: 3000 };
  const lugar = Largas.lugarEnBloque(bloque);
  assert.equal(lugar, 500);
  assert.equal(Largas.lugarEnBloque({ ...bloque, bloqueArriba: 60 }), null);
  assert.equal(Largas.regresaAlBloque({ ...bloque, lugar }), false);
  // Más tarde el bloque quedó muy abajo: se vuelve al mismo renglón.
  const abajo = { ...panel, bloqueArriba: 700, bloqueAbajo: 4140 };
  assert.equal(Largas.regresaAlBloque({ ...abajo, lugar }), true);
  // 100 + (700 - 60) + 500 = 1240. Without a remembered place, the 62 of the title and 6 of air
  // are subtracted instead, giving 672.
  assert.equal(Largas.alBloque({ ...abajo, lugar, scrollTop: 100 }), 1240);
  assert.equal(Largas.alBloque({ ...abajo, lugar: null, scrollTop: 100, tituloAlto: 62 }), 672);
});
