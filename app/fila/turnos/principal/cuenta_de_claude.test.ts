import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { crearCuenta } from './cuenta_de_claude.ts';
import { cuentaDe } from './de-prueba.ts';

test('recién instalado o recién entrado, si no alcanza a contestar no se le da por faltante', async () => {
  const conectada = cuentaDe('team');
  const casos: [antes: ClaudeCodeStatus, luego: ClaudeCodeStatus | null][] = [
    [{ instalado: false }, null],
    [Object.assign(cuentaDe('team'), { conectado: false }), null],
    [conectada, conectada],
  ];
  for (const [antes, luego] of casos) {
    let dice: ClaudeCodeStatus | null = antes;
    const cuenta = crearCuenta({ preguntar: async () => dice, ahora: Date.now });
    await cuenta.leerEstadoClaude(true);
    dice = null;
    assert.deepEqual(await cuenta.leerEstadoClaude(true), luego);
  }
});

test('corregido un reloj que iba adelantado, se vuelve a preguntar por la cuenta', async () => {
  let [hora, dice]: [number, ClaudeCodeStatus] = [Date.now(), { instalado: false }];
  const cuenta = crearCuenta({ preguntar: async () => dice, ahora: () => hora });
  await cuenta.leerEstadoClaude();
  hora -= 24 * 3_600_000;
  dice = cuentaDe('team');
  assert.equal(await cuenta.leerEstadoClaude(), dice);
});
