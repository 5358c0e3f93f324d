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
  const { entendido, mudarLeido, novedades } = crearNovedades({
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
  // Pica antes de que el panel lo diga.
  await entendido('/a');
  assert.deepEqual(await dichas(), ['Esta compu y la compu de Ana cambiaron a la vez la ficha']);
  await entendido('/a');
  assert.deepEqual(await dichas(), []);
  // Ni se cuenta otra vez porque la auditoría cambie de carpeta.
  await mudarLeido('/a', '/b');
  assert.deepEqual(await novedades('/b', null), []);
});

test('lo de otra compu se dice una vez, lleve la hora que lleve', async () => {
  const papel = (nombre: string, estado: string, hora: string) => ({
    id: nombre,
    rubro: '500',
    nombre,
    estado,
    desde: a(hora),
  });
  let espera: Espera | null = null;
  const { entendido, novedades } = crearNovedades({
    datos: carpetaPasajera(),
    prendido: () => true,
    espera: () => espera,
    yo: () => 'Luis',
    ahora: () => Date.parse(a('09:00')),
  });
  const lee = async (hora: string, ...papeles: ReturnType<typeof papel>[]) => {
    const ana = { compu: 'a', persona: 'Ana', publicado: a(hora), papeles };
    espera = { activo: true, compus: [ana] };
    const dichas = await novedades('/a', null);
    await entendido('/a');
    return dichas.map(({ texto, papeles: cuales }) => `${texto} (${cuales})`);
  };

  // Una aprobación lleva la hora de la nube, y el reloj de esa compu va atrasado.
  const bancos = papel('Bancos', 'revisado', '08:02');
  assert.deepEqual(await lee('08:00', bancos), ['Ana aprobó 1 papel (Bancos)']);
  assert.deepEqual(await lee('08:00', bancos), []);
  // Hasta que la nube dice quién lo aprobó, aquí sólo está terminado.
  await lee('08:30', bancos, papel('Caja', 'listo', '08:20'));
  assert.deepEqual(await lee('08:30', bancos, papel('Caja', 'revisado', '08:20')), [
    'Ana aprobó 1 papel (Caja)',
  ]);
});
