import assert from 'node:assert/strict';
import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { abiertosDe } from './ano.ts';
import { carpetaPasajera } from './archivos.ts';

test('en un año con el legajo cerrado ya no se trabaja, salvo mientras se le hace un cambio', async () => {
  const trabajo = carpetaPasajera();
  mkdirSync(join(trabajo, '_control'));
  const con = (legajo: object) => {
    const ejercicios = { 2025: { legajo }, 2026: {} };
    writeFileSync(join(trabajo, '_control', 'avance.json'), JSON.stringify({ ejercicios }));
    return abiertosDe(trabajo, { ejercicios: { 2025: {}, 2026: {} } });
  };
  const cerrado = '2026-05-20T18:00:00.000Z';
  assert.deepEqual(await con({ cerrado }), ['2026']);
  assert.deepEqual(await con({ cerrado, cambios: [{ estado: 'abierto' }] }), ['2025', '2026']);
  assert.deepEqual(await con({ cerrado, cambios: [{ estado: 'terminado' }] }), ['2026']);
  // Que su registro se dañe o desaparezca no lo abre.
  const avance = join(trabajo, '_control', 'avance.json');
  mkdirSync(join(trabajo, '_control', 'anteriores'));
  renameSync(avance, join(trabajo, '_control', 'anteriores', 'avance.json'));
  assert.deepEqual(await abiertosDe(trabajo, { ejercicios: { 2025: {}, 2026: {} } }), ['2026']);
});
