/*
 * Checks the invitation text as its reader gets it: the code can be recovered from the whole
 * pasted message, and greeting, opening and guide follow the name, role and computer.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { sacarCodigo } from '../../../cimientos/nube/comun/invitacion.ts';
import { mensaje, notaDeLaGuia } from './mensaje.ts';

const codigo = `inv_${'Abc-123_'.repeat(3)}.llave.con-puntos_9`;
const vence = '2025-03-28';

test('el mensaje lleva lo que hace falta para entrar, y pegado entero es la invitación', () => {
  const suyo = mensaje({ quien: ' Eva Luna ', codigo, vence });
  assert.equal(sacarCodigo(suyo), codigo);
  const renglones = suyo.split('\n');
  // Seven blocks, one of them three lines long, make nine lines, and the six blank lines between
  // them bring it to fifteen.
  assert.equal(renglones.length, 15);
  assert.equal(renglones[0], 'Hola, Eva Luna:');
  assert.match(renglones[10]!, /vence a los 7 días, el 28 de marzo de 2025\. Es sólo para ti/);
  assert.match(renglones[14]!, /^Un recorrido corto para empezar: https:/);
  assert.match(notaDeLaGuia(null), /antes de copiarlo/);
});

test('cambia con el papel de la persona y si es para otra compu suya', () => {
  const suyo = mensaje({ quien: ' ', codigo, vence, rol: 'socio', otraCompu: true });
  assert.match(suyo, /^Hola:\n\nPara usar Varemo en tu otra compu/);
  assert.match(suyo, /\nTu guía, como socio: https:.*socio$/);
  assert.equal(notaDeLaGuia('encargado'), 'Lleva la guía del encargado.');
});
