/*
 * Checks how a Claude Code version is judged against a range, and when a dismissed card shows
 * again. rangoDe turns a settings object into the range that revisar and frenarActualizacion
 * receive; toca is tested apart, with its hour passed in.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { frenarActualizacion, rangoDe, revisar } from './rango.ts';
import { toca } from './tarjeta.ts';

const NUBE = {
  minima: '0.0.12',
  claude_code: { minima: '2.1.290', probada: '2.1.300', malas: ['2.1.305', 'latest', '2.1'] },
};
/**
 * Replaces only the given fields, so a case with minima 2.1.310 still carries the bad 2.1.305:
 * being below the minimum wins over being bad.
 */
const con = (cambios: object) => rangoDe({ claude_code: { ...NUBE.claude_code, ...cambios } });

test('una versión se mira contra lo probado, por sus números', () => {
  // Parts compare as numbers: 2.1.9 is below 2.1.10, though as text it would sort after it.
  const casos: [version: string | null, rango: ReturnType<typeof rangoDe>, estado: string][] = [
    ['2.1.280 (Claude Code)', rangoDe(NUBE), 'abajo'],
    ['2.1.305 (Claude Code)', rangoDe(NUBE), 'mala'],
    ['2.1.311-beta', rangoDe(NUBE), 'bien'],
    ['2.1.305', con({ minima: '2.1.310' }), 'abajo'],
    ['2.1.9', con({ minima: '2.1.10' }), 'abajo'],
    ['no está', rangoDe(NUBE), 'sin_claude'],
    // La mínima de Varemo no es la de Claude Code.
    ['2.1.1', rangoDe({ minima: '0.0.12', ultima: '9.0.0' }), 'sin_rango'],
    ['2.1.1', con({ minima: 'x', probada: '2', malas: ['latest'] }), 'sin_rango'],
  ];
  for (const [version, rango, estado] of casos)
    assert.equal(revisar(version, rango).estado, estado, `${version}`);
  // Entries that are not full three-number versions, 'latest' and '2.1', are dropped from the bad
  // list.
  assert.deepEqual(rangoDe(NUBE)?.malas, ['2.1.305']);
  assert.equal(
    con({ probada: '2.1.305' })?.probada,
    null,
    'la que resultó mala ya no es la probada',
  );
  const frenan = [
    ['2.1.300', true],
    ['2.1.306', false],
    [null, false],
  ] as const;
  for (const [version, frena] of frenan)
    assert.equal(frenarActualizacion(version, rangoDe(NUBE)), frena);
});

test('una tarjeta que se deja para luego regresa al día siguiente; la entendida, nunca', () => {
  const cuando = '2026-10-04T10:00:00.000Z';
  const vistas = { luego: { cuando, luego: cuando }, entendida: { cuando } };
  // A postponed card stays hidden at 23 hours 59 minutes and returns at exactly 24; one without a
  // luego mark is still hidden a year later.
  const casos: [clave: string, hora: string, si: boolean][] = [
    ['nueva', '2026-10-04T10:00:00Z', true],
    ['luego', '2026-10-05T09:59:00Z', false],
    ['luego', '2026-10-05T10:00:00Z', true],
    ['entendida', '2027-10-05T10:00:00Z', false],
  ];
  for (const [clave, hora, si] of casos)
    assert.equal(toca(clave, vistas, Date.parse(hora)), si, `${clave} ${hora}`);
});
