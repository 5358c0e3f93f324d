import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nuevaVuelta } from '../../../cimientos/panel/principal/fuentes.ts';
import { crearTablero } from './tablero.ts';

test('cuántos papeles caben en la auditoría sale de sus fechas, y sin ellas lo dice', async () => {
  let fechas: object[] = [];
  let acabo = () => {};
  const listo = new Promise<void>(si => (acabo = si));
  const tablero = crearTablero({
    programa: async () => ({ codigo: 0, salida: '{"papeles":[]}' }),
    trabajos: async () => [],
    plan: async () => null,
    planDicho: () => null,
  })({
    avance: async () => null,
    calendario: async () => ({ calendario: fechas }),
    alAcabar: acabo,
  });
  const puerta = { datos: async () => null };
  const dice = async () => (await tablero(nuevaVuelta('/a', puerta as never)))?.explica.caben.nota;
  await dice();
  await listo;
  assert.match((await dice())!, /todavía no tiene las fechas/);
  fechas = [
    { clave: 'visita_preliminar', fecha: '2026-10-19' },
    { clave: 'informe', fecha: '2027-03-31' },
  ];
  assert.match((await dice())!, /× 23 semanas: .*según su calendario/);
});

test('si su programa falla una vez, el tablero se vuelve a pedir al minuto; y al cambiar de plan, luego luego', async t => {
  t.mock.timers.enable({ apis: ['Date'], now: Date.parse('2026-10-09T18:00:00Z') });
  const codigos = [1, 0, 0];
  let plan = 'team_estandar';
  let acabo = () => {};
  const tablero = crearTablero({
    programa: async () => ({ codigo: codigos.shift()!, salida: '{"papeles":[]}' }),
    trabajos: async () => [],
    plan: async () => null,
    planDicho: () => plan,
  })({ avance: async () => null, calendario: async () => null, alAcabar: () => acabo() });
  const pedirlo = async () => {
    const listo = new Promise<void>(si => (acabo = si));
    await tablero(nuevaVuelta('/a', { datos: async () => null } as never));
    await listo;
  };
  await pedirlo();
  t.mock.timers.tick(61_000);
  await pedirlo();
  plan = 'team_premium';
  await pedirlo();
  assert.deepEqual(codigos, []);
});
