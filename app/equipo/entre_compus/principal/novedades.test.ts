import assert from 'node:assert/strict';
import test from 'node:test';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { Espera } from '../comun/registros.ts';
import { crearNovedades } from './novedades.ts';

const a = (hora: string) => `2026-11-02T${hora}:00.000Z`;

test('«Entendido» no da por leído lo del equipo que todavía no llegaba', async () => {
  const ana = { compu: 'a', persona: 'Ana', publicado: a('08:00') };
  const bancos = { id: 'K1', rubro: '500', nombre: 'Bancos', estado: 'listo', desde: a('07:00') };
  let espera: Espera | null = null;
  const { entendido, novedades } = crearNovedades({
    datos: carpetaPasajera(),
    prendido: () => true,
    espera: () => espera,
    yo: () => 'Luis',
    ahora: () => Date.parse(a('09:00')),
  });
  const dichas = async () => (await novedades('/a', null)).map(({ texto }) => texto);

  // Pica al abrir, mientras la carpeta del equipo no contesta.
  await entendido('/a');
  espera = { activo: true, compus: [{ ...ana, papeles: [bancos] }] };
  assert.deepEqual(await dichas(), ['1 terminó en la compu de Ana: espera revisión']);
  await entendido('/a');
  assert.deepEqual(await dichas(), []);
  // Esto se juntó un momento antes, y apenas se supo.
  const ficha = { cuando: a('08:59'), de: ana, que: 'preparado', nombre: 'la ficha' };
  espera = { ...espera, cambiado: [ficha] };
  assert.deepEqual(await dichas(), ['Esta compu y la compu de Ana cambiaron a la vez la ficha']);
  await entendido('/a');
  assert.deepEqual(await dichas(), []);
});
