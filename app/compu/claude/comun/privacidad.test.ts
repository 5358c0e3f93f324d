/*
 * Checks which accounts must confirm their privacy setting, then follows one confirmation as it
 * ages and is renewed. Each record returned by confirmar feeds the next step, and times are passed
 * in, so the real clock plays no part once a record exists.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { confirmar, datosClientes } from './privacidad.ts';

const con = (plan: string | null, metodo = 'claude.ai', cuenta: string | null = 'una') =>
  ({
    instalado: true,
    version: '2.1.310 (Claude Code)',
    conectado: true,
    metodo,
    plan,
    cuenta,
  }) as ClaudeCodeStatus;

test('una cuenta personal confirma su privacidad, y tres meses después se le vuelve a preguntar', () => {
  for (const [e, estado] of [
    [con('team'), 'empresa'],
    [con(null, 'api_key', null), 'empresa'],
    [con('pro'), 'sin_confirmar'],
    // Un plan que Claude Code no dice puede ser personal.
    [con(null), 'sin_confirmar'],
  ] as const)
    assert.equal(datosClientes(e, {})?.estado, estado);

  const primera = new Date(2026, 10, 8, 12);
  const una = confirmar({}, { cuenta: 'una', plan: 'max' }, primera);
  const dias = (n: number) => primera.getTime() + n * 86_400_000;
  assert.equal(datosClientes(con('pro', 'claude.ai', 'otra'), una)?.estado, 'sin_confirmar');
  // The limit is inclusive: one minute short of 90 days gives no reminder, and exactly 90 days
  // gives one.
  assert.equal(datosClientes(con('max'), una, dias(90) - 60_000)?.recordar, undefined);
  assert.equal(datosClientes(con('max'), una, dias(90))?.recordar, true);

  // Renewing without a plan keeps the earlier 'max' and the first confirmation date.
  const otra = confirmar(una, { cuenta: 'una' }, new Date(dias(90)));
  assert.deepEqual(otra.una, {
    confirmado: primera.toISOString(),
    renovado: new Date(dias(90)).toISOString(),
    plan: 'max',
  });
  // Day 179 is only 89 days after the renewal on day 90, so the count restarts from renovado.
  assert.equal(datosClientes(con('max'), otra, dias(179))?.recordar, undefined);
  assert.deepEqual(Object.keys(confirmar({}, {})), ['sin-cuenta']);
});
