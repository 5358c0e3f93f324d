import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  deIso,
  diaEnLetra,
  diasHasta,
  fechaCorta,
  fechaLarga,
  iso,
  mes,
  mover,
  sumarMeses,
  texto,
} from './fecha.ts';

test('una fecha se lee en palabras y la que no existe no se cambia por otra', () => {
  assert.equal(texto('2027-03-08'), '8 de marzo de 2027');
  assert.equal(texto('2027-03-28', { conDia: true }), 'domingo 28 de marzo de 2027');
  assert.equal(iso(deIso('0099-12-31')!), '0099-12-31');
  for (const mala of [
    '',
    '28/03/2027',
    '2027-3-28',
    '2027-02-29',
    '2027-13-01',
    '2027-03-28T00:00',
  ])
    assert.equal(texto(mala), '', mala);
});

test('el mes empieza en lunes', () => {
  assert.deepEqual(mes(2027, 8), { hueco: 6, dias: 31, titulo: 'Agosto de 2027' });
  assert.deepEqual(mes(2027, 2), { hueco: 0, dias: 28, titulo: 'Febrero de 2027' });
  assert.equal(mes(2028, 2).dias, 29);
});

test('las teclas mueven por día, semana y mes', () => {
  const casos: [string, string, string | null][] = [
    ['2027-01-01', 'ArrowLeft', '2026-12-31'],
    ['2027-12-31', 'ArrowRight', '2028-01-01'],
    ['2027-03-03', 'ArrowUp', '2027-02-24'],
    ['2027-03-28', 'ArrowDown', '2027-04-04'],
    ['2027-01-31', 'PageDown', '2027-02-28'],
    ['2028-01-31', 'PageDown', '2028-02-29'],
    ['2027-01-15', 'PageUp', '2026-12-15'],
    ['2027-08-01', 'Home', '2027-07-26'],
    ['2027-08-02', 'Home', '2027-08-02'],
    ['2027-08-02', 'End', '2027-08-08'],
    ['2027-08-02', 'a', null],
    ['2027-08-02', 'constructor', null],
    ['', 'ArrowLeft', null],
  ];
  for (const [desde, tecla, hasta] of casos)
    assert.equal(mover(desde, tecla), hasta, `${desde} ${tecla}`);
  assert.equal(sumarMeses('2027-12-31', 2), '2028-02-29');
});

test('una hora en UTC es del día que era aquí', () => {
  const alFilo = new Date(2026, 11, 31, 23, 30);
  const casos = [
    [alFilo.toISOString(), '31 de diciembre de 2026'],
    ['2026-02-03T10:00:00-06:00', '3 de febrero de 2026'],
    ['2026-02-03', '3 de febrero de 2026'],
    ['ayer', ''],
  ] as const;
  for (const [dicho, leido] of casos) assert.equal(diaEnLetra(dicho), leido);
});

test('cuánto falta para una fecha se cuenta por días del calendario, y su año se dice sólo si es otro', () => {
  // De noche, la víspera de un cambio de horario.
  const hoy = new Date(2028, 1, 28, 23, 50);
  const casos: [unknown, number | null, string][] = [
    ['2028-02-28', 0, 'lunes 28 de febrero'],
    ['2028-03-01T00:00:00.000Z', 2, 'miércoles 1 de marzo'],
    ['2027-12-31', -59, 'viernes 31 de diciembre de 2027'],
    ['2027-02-29', null, ''],
    ['pronto', null, ''],
    [null, null, ''],
  ];
  for (const [valor, dias, dicha] of casos)
    assert.deepEqual([diasHasta(valor, hoy), fechaLarga(valor, hoy)], [dias, dicha]);
});

test('una hora guardada se dice con el día que era aquí', () => {
  const momento = new Date(2025, 9, 9, 23, 30);
  assert.deepEqual(
    [fechaCorta(momento.toISOString()), fechaCorta('2025-10-09'), fechaCorta('pronto')],
    ['9 de octubre de 2025', '9 de octubre de 2025', ''],
  );
});
