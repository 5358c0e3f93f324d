/*
 * Runs the cleanups through their whole life against a fake assistant, a fake program and a real
 * file in a temporary folder. The mutable state in aqui, corridas and dicho decides what each call
 * to vigilar meets, so the steps depend on their order. It goes from blocked, to failed, to done,
 * and then through a folder move and a restart with a notice still waiting.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { Corrida } from '../../../cimientos/panel/comun/avance.ts';
import { crearLimpiezas } from './crear.ts';

test('cada auditoría se pone al día una vez, cuando nadie la lee, y a su asistente le llega lo suyo aunque todo se cierre', async t => {
  // Only Date is faked, since the wait after a failure is measured with Date.now; promises and
  // file work run as usual.
  t.mock.timers.enable({ apis: ['Date'], now: 1e12 });
  const datos = carpetaPasajera();
  const contado: string[] = [];
  const anotado: string[] = [];
  const avisado: string[] = [];
  const aqui = { carpeta: '/a', trabaja: true, toma: false, ejemplo: false, armadas: 0, veces: 0 };
  let alTomar = () => {};
  let corridas = [] as Partial<Corrida>[];
  let dicho: object | null = null;
  // Each call builds a new instance over the same datos folder, which imitates a restart: memory
  // of checked audits and failures is lost, stored notices are not.
  const abrir = () =>
    crearLimpiezas({
      datos,
      foto: false,
      version: '2.0.0',
      abierta: () => aqui.carpeta,
      anotar: texto => anotado.push(texto),
      registro: { leerAlta: async () => ({ ejemplo: aqui.ejemplo }) as never },
      trabaja: () => aqui.trabaja,
      avisarle(_, texto) {
        // Runs in the middle of a delivery, after the notice was read and before it is removed
        // from the notebook.
        if (aqui.toma) alTomar();
        return aqui.toma && avisado.push(texto) > 0;
      },
      corridas: async () => corridas as Corrida[],
      // Counts a rebuild only when the cleanup reports that something delivered has changed.
      async sinArmar(cambiar) {
        if (await cambiar()) aqui.armadas++;
      },
      contar: (_, frases) => contado.push(...frases),
      async programa() {
        aqui.veces++;
        return { codigo: dicho ? 0 : 1, salida: dicho ? JSON.stringify(dicho) : 'No.' };
      },
    });
  const { vigilar, mudar } = abrir();
  await vigilar();
  aqui.trabaja = false;
  corridas = [{ estado: 'corriendo' }];
  await vigilar();
  // Neither pass reached the program: the first stopped because the audit was busy, the second
  // because a run was still going.
  assert.equal(aqui.veces, 0);

  corridas = [];
  await vigilar();
  await vigilar();
  // The first of these two passes fails and records the time; the second falls inside the
  // ten-minute wait and does not open the program.
  assert.equal(aqui.veces, 1, 'sin respuesta, se intenta en un rato');
  // 601 seconds later, just past the 600 of the wait.
  t.mock.timers.setTime(1e12 + 601_000);
  dicho = {
    hechas: [
      { id: 'pie', texto: 'Ordenó un papel', cambio: 1 },
      { id: 'p3', cambio: 0, al_asistente: 'P3 ya no hace falta: ciérralo.' },
    ],
    fallaron: ['otra'],
  };
  await vigilar();
  await vigilar();
  // The second pass adds nothing because the audit is already checked. Only 'pie' has a texto to
  // tell, and its cambio of 1 causes the single rebuild.
  assert.deepEqual([aqui.veces, aqui.armadas, contado], [2, 1, ['Ordenó un papel']]);
  // The first entry is skipped because it belongs to the failed attempt.
  assert.deepEqual(anotado.slice(1), [
    'limpiezas: 1 al ponerse al día (pie)',
    'limpiezas: no se pudieron otra; se intenta otra vez al abrir',
  ]);

  // La auditoría cambió de carpeta, y la aplicación se cerró, antes de que su asistente lo tomara.
  aqui.carpeta = '/b';
  // The notice about P3 was never taken, so it is still stored under '/a' and must follow the
  // audit to '/b'.
  await mudar('/a', '/b');
  const archivo = join(datos, 'limpiezas.json');
  const deOtra = { '/otra': 'Lo de otra.' };
  writeFileSync(
    archivo,
    JSON.stringify({ ...JSON.parse(readFileSync(archivo, 'utf8')), ...deOtra }),
  );
  aqui.toma = true;
  aqui.ejemplo = true;
  dicho = { hechas: [{ id: 'pie', texto: 'Ordenó otro' }], fallaron: [] };
  const despues = abrir();
  // Otra cambia de carpeta en ese momento.
  alTomar = () => void despues.mudar('/otra', '/ahora');
  await despues.vigilar();
  await despues.vigilar();
  assert.deepEqual(avisado, ['P3 ya no hace falta: ciérralo.']);
  // The delivered notice is gone and the other audit's survives under its new folder. Removing
  // from a copy read before the delivery would have undone that move.
  assert.deepEqual(JSON.parse(readFileSync(archivo, 'utf8')), { '/ahora': 'Lo de otra.' });
  assert.equal(contado.length, 1, 'de la de ejemplo no se cuenta');
});
