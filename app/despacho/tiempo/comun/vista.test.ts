/*
 * Checks the sentences and figures that `paraVer` builds from what `informe` adds up, running both
 * together without a page or a cloud. The first test covers reports with measured papers, with
 * savings, rounding and singular wording. The second covers each case where there is nothing to
 * show yet and the reason given.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { informe } from './informe.ts';
import { paraVer } from './vista.ts';

/**
 * Half the papers are measured: 36,000 s / 20 is 1,800 s each, and over 40 papers that makes 20
 * hours.
 */
const una = { papeles: 40, revisados: 40, medidos: 20, segundos_revision: 36_000 };

test('el ahorro sale de las auditorías completas y de las horas que cobra el despacho', () => {
  const completa = { ...una, segundos_agente: 5400 };
  const aMedias = { ...completa, revisados: 4, medidos: 4, segundos_revision: 7200 };
  const con = (horas: number | null, ...todas: (typeof completa)[]) => {
    const { ahorro, cifras, nota } = paraVer(informe(todas, horas));
    return [ahorro, cifras?.length, nota];
  };
  // 1 - 20/100 gives 80. The half-done audit has 4 of 40 reviewed, so it stays out of the average.
  assert.deepEqual(con(100, completa, aMedias), [80, 3, undefined]);
  // Revisar llevó más de lo que se cobra.
  assert.deepEqual(con(16, completa), [-25, 3, undefined]);
  // Without hours there is no saving, so the review time per audit is added as a fourth figure.
  assert.deepEqual(con(null, completa), [undefined, 4, undefined]);
  assert.match(String(con(100, aMedias)[2]), /^El ahorro sale en cuanto haya una/);

  // Totals do include the unfinished audit: 43,200 s is 12 h, and over 24 measured papers it is 30
  // min each.
  const vista = paraVer({ ...informe([completa, aMedias], 100), hasta: '2026-10-11' });
  assert.deepEqual(vista.cifras, [
    ['Papeles revisados', '44 de 80'],
    ['Revisión de tu equipo', '12 h · 30 min por papel'],
    ['Trabajo del asistente', '3 h'],
  ]);
  assert.match(vista.ahorroTexto!, /en unas 20 horas, contra las 100 que cobras/);
  // 1,800 s / 20 × 40 is exactly one hour, which triggers the singular wording.
  const deUnaHora = { ...completa, segundos_revision: 1800, segundos_agente: 4_500_000 };
  const corta = paraVer(informe([deUnaHora], 1200));
  assert.equal(corta.cifras![2]![1], '1,250 h');
  // 1,200 s rounds to 0 hours, yet papers were measured, so it must not read as zero.
  const apenas = paraVer(informe([{ ...aMedias, segundos_revision: 1200 }], null));
  assert.equal(apenas.cifras![1]![1], 'menos de 1 h · 5 min por papel');
  const delPrimero = paraVer(informe([{ ...aMedias, segundos_agente: 900 }], null));
  assert.equal(delPrimero.cifras![2]![1], 'menos de 1 h');
  assert.match(corta.ahorroTexto!, /se revisa en una hora, contra las 1,200 que cobras/);
  assert.match(vista.pie!, /^Total de tu despacho, hasta el 11 de octubre: nunca por persona/);
});

test('lo que no se sabe no es cero: se dice por qué no sale', () => {
  const sinMedir = { ...una, medidos: 0, segundos_revision: 0, segundos_agente: 0 };
  for (const [r, dice] of [
    [null, { error: 'No se pudo leer el tiempo.' }],
    [{ error: 'No hay red.' }, { error: 'No hay red.' }],
    [
      { suficiente: false, horas_por_auditoria: 90 },
      { horas: 90, nota: /al menos dos personas/ },
    ],
    [informe([], null), { horas: null, nota: /papeles aprobados con la app\. Se mide solo/ }],
    // La nube suma por semanas completas: lo que se acaba de aprobar todavía no entra.
    [
      { ...informe([], null), hasta: '2026-12-27' },
      { horas: null, nota: /^Hasta el 27 de diciembre no hubo .* se suma el lunes\./ },
    ],
    [informe([sinMedir], 90), { horas: 90, nota: /papeles con su revisión medida\./ }],
  ] as const) {
    const { nota, ...queda } = paraVer(r);
    // A row without `nota` expects none: the default pattern matches only empty text.
    const { nota: frase, ...esperado } = { nota: /^$/, ...dice };
    assert.deepEqual(queda, esperado);
    assert.match(nota ?? '', frase);
  }
});
