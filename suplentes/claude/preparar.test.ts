/*
 * Checks that the different ways of asking to resume a half-finished preparation reach the same
 * rule as the first request, and that resuming skips what was already asked. Rules are compared by
 * their position in REGLAS. The steps from preparar are turned into JSON and a regex picks out the
 * titles and actions that matter.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SEGUIR } from '../../app/fila/preparacion/comun/tiempo.ts';
import { mensajeRetomar, mensajeSeguir } from '../../app/fila/preparacion/principal/pausa.ts';
import { preparar } from './preparar.ts';
import { REGLAS } from './reglas.ts';

test('la preparación que quedó a medias la acaba, la pida la persona o la aplicación', () => {
  const regla = (texto: string) => REGLAS.findIndex(({ si }) => si.test(texto));
  const preparar = regla('Prepara la auditoría');
  for (const texto of [
    SEGUIR.pedido,
    'Revisa qué falta para dejar lista la preparación de la auditoría',
    mensajeRetomar({ recienAbierta: true }),
    mensajeRetomar({ recienAbierta: false }),
    mensajeSeguir({ otraCuenta: false }),
  ])
    assert.equal(regla(texto), preparar, texto);
});

test('al seguirla, lo que ya se preguntó no se pregunta otra vez', () => {
  const pregunta = (yaPregunto: string[], faltaSaberQuienAudito = false) =>
    JSON.stringify(preparar('2026', yaPregunto, { faltaSaberQuienAudito })).match(
      /(?<="(?:titulo|accion)":")(?!en_curso|alcance|preparacion|recomendar|pedir)[^"]+/g,
    );
  const [bancos, cajas] = ['Confirmación de bancos', 'Cajas chicas'];
  // With nothing asked yet, the materiality and the visits to decide come before both sample
  // questions.
  assert.deepEqual(pregunta([]), ['materialidad', 'decidir', bancos, cajas]);
  assert.deepEqual(pregunta(['La materialidad de 2026', bancos], true), [
    'decidir',
    'Quién auditó el año anterior',
    cajas,
  ]);
  // The period title removes the visits step, so “decidir” goes too.
  assert.deepEqual(pregunta(['La materialidad de 2026', 'El periodo de la auditoría', cajas]), [
    bancos,
  ]);
});
