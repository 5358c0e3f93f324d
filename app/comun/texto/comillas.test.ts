import assert from 'node:assert/strict';
import test from 'node:test';
import { normales, ver, verSinNombres } from './comillas.ts';

const D = '\u00a0';

test('un texto se ve con sus comillas, citas, espacios y palabras', () => {
  const casos = [
    [
      'El renglón «Marcas» dice: «Hoy dice «Ok vs estado» en la hoja».',
      'El renglón “Marcas” dice: “Hoy dice ‘Ok vs estado’ en la hoja”.',
    ],
    ['suelta» y «a «b «c»»»', 'suelta” y “a ‘b “c”’”'],
    ['NIA 330 ¶18', 'NIA 330, párrafo 18'],
    ['(NIA 570 (Revisada) ¶16)', '(NIA 570 Revisada, párrafo 16)'],
    ['a las 7:03 a. m.', `a las 7:03${D}a.${D}m.`],
    [
      '5 % en 3 días, 2 veces; 5 diarios y 4 diálogos',
      `5${D}% en 3${D}días, 2${D}veces; 5 diarios y 4 diálogos`,
    ],
    ['Corrida 20260714-101500-caja % lista', `Corrida 14-jul, 10:15${D}% lista`],
    ['Se firma el 2026-11-01.', 'Se firma el 1 de noviembre de 2026.'],
    ['El agente juez de la NIA 505', 'El asistente revisor de la NIA 505'],
    ['Nada que cambiar: 10:30, $3,500.00', 'Nada que cambiar: 10:30, $3,500.00'],
  ] as const;
  for (const [guardado, visto] of casos) {
    assert.equal(ver(guardado), visto);
    // Si verlo dos veces lo cambiara, la página lo escribiría sin fin.
    assert.equal(ver(visto), visto);
  }
});

test('lo que escribió la persona conserva sus palabras', () => {
  assert.equal(verSinNombres('el agente juez «ya»'), 'el agente juez “ya”');
});

test('lo que no es un texto sale como entró', () => {
  for (const valor of [undefined, null, 7]) assert.equal(ver(valor), valor);
  assert.equal(normales(''), '');
});
