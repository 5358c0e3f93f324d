/*
 * Pins down the exact Spanish sentences that tell a reader what a paper awaiting correction
 * depends on and when it will be corrected. The cases run from the pieces to the whole: ranges of
 * ids, then the next automatic run, then the full line and the line of each correction. Times are
 * passed in as fixed local dates, so results do not depend on the day the tests run.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { rangoIds } from '../../../cimientos/texto/comun/rangos.ts';
import type { Pendientes } from '../../../dudas/pendientes/comun/panel.ts';
import { porCorregir, proximaRevision, renglonDe } from './porcorregir.ts';

/**
 * as const keeps modo as the literal 'sola'; the variants below spread this object and change one
 * or two fields.
 */
const SOLA = { modo: 'sola', hora: '07:00', dias: [1, 2, 3, 4, 5] } as const;
// Un lunes.
const LUNES = (hora: number, minutos = 0) => new Date(2026, 9, 5, hora, minutos);

test('los números seguidos se dicen como un rango', () => {
  // Covers an empty list, order, letter case and a repeated id. Two neighbours are joined with
  // “y”; a range starts at three, as in P50 a P52.
  const casos: [string[], string][] = [
    [[], ''],
    [['P69', 'p68'], 'P68 y P69'],
    [['p50', 'P51', 'P52', 'P55', 'P59', 'P51'], 'P50 a P52, P55 y P59'],
  ];
  for (const [ids, dice] of casos) assert.equal(rangoIds(ids), dice);
});

test('la siguiente revisión que corre sola, con su día y su hora', () => {
  // At exactly 7:00 that day's run no longer counts. Friday at 8:00 skips the weekend, and a
  // Monday-only run already missed on Monday says “el lunes” for the following week, not “hoy”.
  const casos: [Parameters<typeof proximaRevision>[0], Date, string | null][] = [
    [SOLA, LUNES(6, 59), 'hoy, 7:00 a. m.'],
    [SOLA, LUNES(7), 'mañana, 7:00 a. m.'],
    [SOLA, new Date(2026, 9, 9, 8), 'el lunes, 7:00 a. m.'],
    [{ ...SOLA, dias: [1], hora: '12:30' }, LUNES(13), 'el lunes, 12:30 p. m.'],
    [{ ...SOLA, dias: [] }, LUNES(6), null],
    [{ ...SOLA, modo: 'mano' }, LUNES(6), null],
  ];
  for (const [rutina, ahora, dice] of casos) assert.equal(proximaRevision(rutina, ahora), dice);
});

test('un papel por corregir dice qué espera, y nunca da por contestado lo que no sabe', () => {
  const corregir = [
    { n: 1, que: 'El total no suma.', pendientes: ['p3'] },
    { n: 2, que: 'Falta la fecha.', pendientes: ['P4', 'P5'] },
  ];
  const papel = { rubro: '5', nombre: 'Caja', estado: 'por_corregir', corregir } as Papel;
  // A null abiertas arrives as null pendientes, meaning the answers are unknown; an empty array
  // means nothing is open. The two must give different lines.
  const con = (abiertas: object[] | null, rutina: typeof SOLA | null = SOLA) =>
    porCorregir(papel, abiertas && ({ abiertas } as unknown as Pendientes), rutina, LUNES(6));
  const [sinContestar, delSocio] = [{ id: 'P3' }, { id: 'P4', espera: 'socio' }];
  // P4 also waits, but for the partner; what the reader has to answer is reported first and alone.
  assert.deepEqual(con([sinContestar, delSocio]), {
    faltan: ['P3'],
    seCorrige: false,
    renglon: 'Espera tus respuestas: P3.',
  });
  assert.equal(con([delSocio]).renglon, 'Espera al socio: P4. Se corrige en cuanto lo decida.');
  assert.equal(
    con([{ id: 'P4', espera: 'prueba' }]).renglon,
    'Espera la prueba del cliente: P4. Se corrige en cuanto llegue.',
  );
  assert.deepEqual(con([]), {
    faltan: [],
    seCorrige: true,
    renglon:
      'Se corrige solo en la revisión de hoy, 7:00 a. m., con lo que ya se resolvió (P3 a P5).',
  });
  // “Contestaste” sólo se le dice a quien contestó todo.
  const de = (...quienes: string[]) =>
    quienes.map((quien, i) => ({ id: `P${i + 3}`, contestada: { quien, fecha: '2026-10-05' } }));
  // The ids are numbered from P3 by position. “Ana” and “ana” count as the same person, while one
  // answer by Luis is enough to lose “contestaste”.
  for (const [abiertas, dice] of [
    [de('Ana', 'ana', 'Ana'), / con lo que contestaste \(P3 a P5\)\.$/],
    [de('Ana', 'Luis', 'Ana'), / con lo que ya se resolvió \(P3 a P5\)\.$/],
  ] as const) {
    const pendientes = { abiertas } as unknown as Pendientes;
    assert.match(porCorregir(papel, pendientes, SOLA, LUNES(6), undefined, 'Ana').renglon, dice);
  }
  // With the answers unknown, all three ids are treated as still to be answered.
  assert.equal(con(null).renglon, 'Espera tus respuestas: P3 a P5.');
  // Without ids there is nothing to wait for, so even null pendientes lets the correction go
  // ahead.
  const sinIds = { ...papel, corregir: [{ que: 'Algo' }] };
  assert.equal(
    porCorregir(sinIds, null, SOLA, LUNES(6)).renglon,
    'Se corrige solo en la revisión de hoy, 7:00 a. m.',
  );
  assert.equal(
    porCorregir(sinIds, null, SOLA, new Date(2026, 9, 9, 8)).renglon,
    'Se corrige solo en la revisión del lunes, 7:00 a. m.',
  );

  const falta = { abiertas: [{ id: 'P5' }, delSocio] } as unknown as Pendientes;
  // P5 names nobody and falls to the reader, P4 to the partner. The period of que moves behind the
  // parenthesis.
  assert.equal(
    renglonDe(corregir[1]!, false, falta),
    'Falta la fecha (espera tu respuesta a P5 y al socio en P4).',
  );
  const abiertas = { abiertas: [sinContestar] } as unknown as Pendientes;
  assert.deepEqual(
    corregir.map(una => renglonDe(una, false, abiertas)),
    ['El total no suma (espera tu respuesta a P3).', 'Falta la fecha (ya se resolvió en P4 y P5).'],
  );
  // A lone correction carries no note, even with P3 still open.
  assert.equal(renglonDe(corregir[0]!, true, abiertas), 'El total no suma.');

  // En una copia lo contesta quien sea, y lo corrige otra compu.
  assert.equal(con([sinContestar], null).renglon, 'Espera respuestas: P3.');
  assert.equal(con([], null).renglon, 'Lo corrige la compu que la lleva.');
  assert.deepEqual(
    corregir.map(una => renglonDe(una, false, abiertas, true)),
    ['El total no suma (espera la respuesta a P3).', 'Falta la fecha (ya se resolvió en P4 y P5).'],
  );
});
