import assert from 'node:assert/strict';
import { test } from 'node:test';
import { elDiaQueDice, loQueDice } from './lo_que_dice.ts';

test('entiende un día como lo escribe una persona', () => {
  const casos: readonly [string, string | null][] = [
    ['Se prometió para el 15 de enero de 2027', '2027-01-15'],
    ['el 15 de marzo', '2027-03-15'],
    ['El 5 de Enero', '2028-01-05'],
    ['5/3/2027', '2027-03-05'],
    ['el 15 de los corrientes', null],
    ['¿qué falta?', null],
  ];
  for (const [dicho, dia] of casos) assert.equal(elDiaQueDice(dicho, '2027-02-01'), dia, dicho);
});

test('anota lo que la persona le dice sobre una tarjeta, y sólo eso', () => {
  const visitas = { final: { desde: '2026-10', hasta: '2026-12' } };
  const anota = (dicho: string, sobre = '') =>
    JSON.stringify(loQueDice(dicho, { sobre, visitas })?.[0] ?? null);
  assert.match(
    anota('El 15 de marzo de 2027', 'la tarjeta “El informe” de “Calendario” del visor'),
    /"cual":"informe".*2027-03-15/,
  );
  assert.match(
    anota('Empieza el 1/2/2027', 'La visita final'),
    /"hasta":"2026-12","fecha":"2027-02-01"/,
  );
  const impide = 'Lo que no deja fechar el informe';
  assert.match(anota('Nadie, es la primera vez', impide), /"audito":"nadie"/);
  assert.match(anota('Lo auditamos nosotros'), /"audito":"despacho"/);
  assert.match(anota('Lo auditó Ruiz y Asociados'), /"audito":"otro","nombre":"Ruiz y Asociados"/);
  for (const otra of ['Nadie ha mandado la balanza', 'La factura es del 15 de marzo'])
    assert.equal(anota(otra), 'null', otra);
});
