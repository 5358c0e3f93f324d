/*
 * Pins the Spanish wording and the figures that the board shows, so a change to a rounding step, a
 * reference figure or a table's column order breaks an expected string. The estimates run from a
 * small calendar through duracionDe into explicar, whose tables and notes are then compared; the
 * cost view is fed a hand-made record instead. No state is shared between the tests beyond the
 * pure helpers at the top.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type PlanId, vecesDe } from '../../turnos/comun/plan/planes.ts';
import { vistaCosto } from './costo.ts';
import { duracionDe } from './duracion.ts';
import { explicar } from './explica.ts';
import { cuantos, horasDe, porcentaje } from './palabras.ts';

const plan = (elegido: PlanId) => vecesDe({ elegido });
/**
 * Drops the row name and the "unos " of the cells, leaving one short string per row. Cells that
 * read "uno" or "menos de 1" are left as they are.
 */
const sinUnos = (filas: string[][]) =>
  filas.map(([, ...celdas]) => celdas.map(celda => celda.replace('unos ', '')).join(' '));
/**
 * The first entry has no date and the default report date carries a time, so the lookup by key and
 * the cut to the day are exercised too.
 */
const calendario = (clave: string, fecha: string, informe = '2027-03-31T12:00') => [
  { clave: 'otra' },
  { clave, fecha },
  { clave: 'informe', fecha: informe },
];

test('los números se dicen sin más finura de la que se sabe', () => {
  // The step grows with the size: 1.7 goes to a quarter, 5.25 to a half and 12.4 to a whole.
  // Negative numbers and NaN give no text.
  assert.deepEqual([0, 0.1, 0.13, 1.7, 2.2, 5.25, 12.4, 1234, -1, Number.NaN].map(porcentaje), [
    'menos de 0.25 %',
    'menos de 0.25 %',
    'unos 0.25 %',
    'unos 1.75 %',
    'unos 2 %',
    'unos 5.5 %',
    'unos 12 %',
    'unos 1,234 %',
    '',
    '',
  ]);
  // Counts round down, so 2790 becomes 2,700 and 99 becomes 95; 2.9999999999 is still 3 thanks to
  // the small margin in unos.
  assert.deepEqual(
    [0.5, 1.7, 2.9999999999, 14, 99, 999, 2790, 0, Number.POSITIVE_INFINITY].map(cuantos),
    ['menos de 1', 'uno', 'unos 3', 'unos 10', 'unos 95', 'unos 990', 'unos 2,700', '', ''],
  );
  // 0.004 h rounds to 0 minutes but is raised to 1, and 0.995 h rounds to 60 minutes, so it is
  // told in hours.
  assert.deepEqual([0, 0.004, 0.6, 0.995, 3.19].map(horasDe), [
    '0 min',
    '1 min',
    '36 min',
    '1 h',
    '3.2 h',
  ]);
});

test('cuántos papeles caben sale de lo medido, del plan y del calendario', () => {
  const duracion = duracionDe(calendario('visita_preliminar', '2026-10-19'));
  const sinPlan = explicar(null, duracion, null);
  assert.deepEqual(sinUnos(sinPlan.gasta.filas), [
    '3 % 1 %',
    '2 % 0.5 %',
    '3 % 1 %',
    '5.5 % 1.75 %',
  ]);
  // Fixed reference figures, not calculated ones: 120 a week × 4.3 = 516, told as 510, and × 23.29
  // weeks = 2794, told as 2,700.
  assert.deepEqual(sinUnos(sinPlan.caben.filas), [
    '30 120 510 2,700',
    '25 80 340 1,800',
    '15 50 210 1,100',
    '7 20 85 460',
  ]);
  assert.match(
    sinPlan.caben.nota,
    /× 23 semanas: de su visita preliminar \(19 de octubre de 2026\)/,
  );
  // These rows are calculated from the reference spending, which is why Ultra shows 75 here while
  // the fixed table above says 80.
  assert.deepEqual(sinPlan.planes.filas, [
    ['Pro', 'uno', 'unos 7'],
    ['Max', 'unos 6', 'unos 35'],
    ['Ultra', 'no la trae', 'unos 75'],
    ['Team estándar', 'uno', 'unos 9'],
    ['Team premium', 'unos 7', 'unos 45'],
  ]);

  // Without dates the last column uses the typical 28 weeks. This plan doubles the weekly cost of
  // a paper and quadruples the five-hour one.
  const conMax = explicar(null, null, plan('max_5x'));
  assert.deepEqual(sinUnos(conMax.caben.filas), [
    '8 60 270 1,800',
    '6 35 160 1,000',
    '3 20 95 630',
    '2 10 50 330',
  ]);
  assert.match(conMax.ventanas!, /unos 13 a 17 % de la semana: .* unas 5 ventanas completas\.$/);
  assert.match(conMax.fuente, /llevados a tu plan, Max, que trae 5 veces lo de Pro a la semana \(/);
  assert.deepEqual(conMax.planes.filas[1], ['Max (el tuyo)', 'unos 6', 'unos 35']);

  const conUltra = explicar(null, null, plan('max_20x'));
  assert.deepEqual([conUltra.gasta.columnas.length, conUltra.ventanas], [1, null]);
  assert.deepEqual(conUltra.planes.filas[2], ['Ultra (el tuyo)', 'no la trae', 'unos 80']);
  // The flag alone removes the five-hour limit, even on a plan that has a session size.
  const sinCinco = explicar(null, null, { ...plan('max_5x'), sinCinco: true });
  assert.deepEqual(sinCinco.planes.filas[1], ['Max (el tuyo)', 'no la trae', 'unos 35']);
});

test('lo medido se usa como está, y se dice de cuántas corridas sale', () => {
  const medida = (pct: number, corridas: number) => ({ pct, corridas });
  const max = { cinco: medida(10, 4), semanal: medida(2, 6) };
  // 'medium' lacks its five-hour figure, so it doesn't count as measured: its row is the reference
  // scaled to the plan, 2 × 4 = 8 and 0.5 × 2 = 1.
  const soloMax = explicar({ max, medium: { semanal: medida(1, 3) } }, null, plan('max_5x'));
  assert.deepEqual(sinUnos(soloMax.gasta.filas).slice(0, 2), ['10 % 2 %', '8 % 1 %']);
  assert.match(soloMax.fuente, /^Los papeles a fondo, con 4 corridas .* Lo que no se ha medido va/);
  const sinCinco = { ...plan('max_5x'), sinCinco: true };
  // With no five-hour limit the weekly figure is enough, so both efforts count as measured and the
  // run counts are the weekly ones.
  const losDos = explicar({ max, medium: { semanal: medida(1, 3) } }, null, sinCinco);
  assert.match(losDos.fuente, /^Con tus corridas .* solas: 6 a fondo y 3 normales\./);
  // A measured cost of 0 makes the division infinite, which cuantos turns into an empty cell.
  const nada = explicar({ max: { cinco: medida(0, 1), semanal: medida(0, 1) } }, null, null);
  assert.equal(nada.caben.filas[2]![1], '', 'sin gasto no hay cuenta que decir');
});

test('la duración sale de las fechas que sí están', () => {
  // In order: only a final visit; a date that can't be read; a visit on the day of the report,
  // which lasts 0 weeks; and no report date.
  const casos: [Parameters<typeof calendario>, string | null][] = [
    [['visita_final', '2027-01-18'], 'final'],
    [['visita_preliminar', 'pronto'], null],
    [['visita_preliminar', '2027-03-31'], null],
    [['visita_preliminar', '2026-10-19', ''], null],
  ];
  for (const [fechas, desdeQue] of casos)
    assert.equal(duracionDe(calendario(...fechas))?.desdeQue ?? null, desdeQue, fechas.join());
  const sola = duracionDe(calendario('visita_final', '2027-01-18'));
  assert.match(explicar(null, sola, null).caben.nota, /: de su visita \(18 de enero de 2027\)/);
});

test('lo que llevó cada papel va contra su presupuesto, y se dice de dónde sale', () => {
  const papel = (horas: number, pct: number, medidas: number, presupuesto: object) => ({
    rubro: 500,
    papel: 'Bancos',
    real: { horas, pct, medidas },
    presupuesto,
  });
  // The last paper has medidas 0, and its percentage is expected to be marked "(estimado)".
  const costo = {
    papeles: [
      papel(0.6, 1.4, 2, { horas: 0.55, de: 'anterior', ejercicio: 2025 }),
      papel(0.95, 1.8, 1, { horas: 0.9, de: 'despacho', auditorias: 2 }),
      { ...papel(1.4, 2.6, 1, { horas: 0.83, de: 'referencia' }), arriba: true },
      papel(0.24, 0.1, 0, { horas: 0.3, de: 'despacho', auditorias: 1 }),
    ],
    arriba: 1,
    total: { horas: 3.19, pct: 6.3, presupuesto: { horas: 2.58 } },
  };
  const vista = vistaCosto(costo)!;
  const dichas = vista.filas.map(({ celdas }) =>
    celdas.map(({ texto, detalle }) => (detalle ? `${texto} (${detalle})` : texto)).join(' · '),
  );
  assert.deepEqual(dichas, [
    '36 min · 33 min (lo de 2025) · unos 1.5 %',
    '57 min · 54 min (lo de tus 2 otras auditorías) · unos 1.75 %',
    '1.4 h · 50 min (lo de un papel a fondo) · unos 2.5 %',
    '14 min · 18 min (lo de tu otra auditoría) · menos de 0.25 % (estimado)',
  ]);
  assert.deepEqual(
    vista.resumen.map(({ texto }) => texto),
    [
      '3.2 h del asistente',
      'unos 6.5 % de tu semana de Claude',
      '1 papel arriba de lo presupuestado',
    ],
  );
  // Above a full week the share is told in weeks: 566 % reads as 5.7.
  const deMuchos = vistaCosto({ ...costo, total: { horas: 31.6, pct: 566 } })!;
  assert.equal(deMuchos.resumen[1]!.texto, 'unas 5.7 semanas de tu límite de Claude');
  assert.equal(vista.total, 'En total: 3.2 h del asistente, contra 2.6 h presupuestadas.');
  for (const nada of [null, {}, { papeles: [] }]) assert.equal(vistaCosto(nada), null);
  // Quien paga lo que usa no tiene una semana que se gaste.
  const porUso = vistaCosto(costo, true)!;
  // The percentage column disappears; the one extra heading belongs to the row name, which is not
  // among the celdas.
  assert.equal(porUso.filas[0]!.celdas.length, porUso.columnas.length - 1);
  assert.doesNotMatch(JSON.stringify(porUso), /tu (?:semana|medidor)|%/);
});
