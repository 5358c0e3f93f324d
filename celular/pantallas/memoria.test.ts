import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Copia } from '../copia/leer.ts';
import type { Contenido, MiDecision, Origen } from '../copia/registros.ts';
import { mandar } from './mandar.ts';
import { memoria, yaDecidi } from './memoria.ts';

test('lo de toda la auditoría no se pide otra vez en la copia de otra de sus compus; lo de cada una, sí', () => {
  const en = { empresa: 'e', ejercicio: '2026', estado: 'por_aplicar', decidida: '2026-11-12' };
  const decisiones = [
    { ...en, id: 'm', compu: 'a', tipo: 'asi_materialidad', objeto: {} },
    { ...en, id: 'c', compu: 'a', tipo: 'calidad_decidir', objeto: { lleva: 'no' } },
    { ...en, id: 'p', compu: 'a', tipo: 'asi_pendiente', objeto: { pendiente: 'P4' } },
  ] as unknown as MiDecision[];
  memoria.mias = { decisiones };
  const deOtra = { vista: { empresa: 'e', compu: 'b' }, ejercicio: '2026' } as Copia;
  assert.equal(yaDecidi(deOtra, 'asi_materialidad', () => true)?.id, 'm');
  assert.equal(yaDecidi(deOtra, 'calidad_decidir', () => true)?.id, 'c');
  assert.equal(
    yaDecidi(deOtra, 'asi_pendiente', ({ pendiente }) => pendiente === 'P4'),
    null,
  );
});

test('la que se retira mientras sale no regresa como por aplicar', async () => {
  const decidir = async () => {
    assert.equal(memoria.recien.length, 1);
    memoria.recien = [];
    return { ok: true };
  };
  memoria.origen = { decidir } as unknown as Origen;
  const copia = { vista: {}, quien: 'la compu de Ana' } as Copia;
  await mandar(copia, { tipo: 'aprobar' } as Contenido);
  assert.deepEqual(memoria.recien, []);
});
