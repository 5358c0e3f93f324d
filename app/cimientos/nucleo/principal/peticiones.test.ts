/*
 * Runs the request dispatcher and the wait for Linux against hand-made answers, with no window and
 * no real Linux. The first test sends channel names and arguments through one dispatcher and then
 * checks the replies, the failure counter and the log that those same calls built up, so the order
 * of its calls matters. The other two mock setTimeout and settle promises by hand, using the real
 * setImmediate to let pending continuations run before they look.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pide, pideDe } from '../../puente/comun/tabla.ts';
import { comoTrabajo } from '../../puente/comun/trabajo.ts';
import { anoPedido } from './ano.ts';
import { Bitacora } from './bitacora.ts';
import { atenderPeticiones, crearEsperarLinux } from './peticiones.ts';

const tabla = {
  guardar: pide<(que: string) => { ok: boolean; error?: string }>('tema:guardar'),
  ver: pide<(que: string) => { ok: boolean; error?: string }>('tema:ver', { callada: true }),
  anotar: pideDe<(que?: string) => string>('tema:anotar'),
};

test('la bitácora dice qué se pidió y qué salió mal, nunca con qué datos', async () => {
  const bitacora = new Bitacora();
  let fallas = 0;
  const contestar = (que: string) => {
    if (que === 'truena') throw new Error('no hay disco');
    return que === 'mal' ? { ok: false, error: 'No se pudo.' } : { ok: true };
  };
  const pedir = atenderPeticiones({
    tabla,
    respuestas: {
      guardar: contestar,
      ver: contestar,
      // Answers with the year found through anoPedido, not through an argument: the dispatcher
      // strips it from the folder and sets it around the call.
      anotar: (que, trabajo) => `${que} en ${trabajo} de ${anoPedido(trabajo)}`,
    },
    bitacora,
    conocida: trabajo => trabajo === '/casa/norte',
    esperarLinux: async () => {},
    alFallar: () => void fallas++,
  });
  assert.deepEqual(await pedir('tema:guardar', ['Grupo Roca']), { ok: true });
  assert.deepEqual(await pedir('tema:ver', ['Grupo Roca']), { ok: true });
  assert.deepEqual(await pedir('tema:ver', ['mal']), { ok: false, error: 'No se pudo.' });
  await assert.rejects(pedir('tema:ver', ['truena']), /no hay disco/);
  // Channels live in a Map, so an inherited object name finds nothing; this rejects before the try
  // block and leaves neither log line nor failure.
  await assert.rejects(pedir('constructor', []));
  assert.equal(fallas, 0, 'lo que se pregunta a cada rato no cuenta');
  await pedir('tema:guardar', ['mal']);
  await assert.rejects(pedir('tema:guardar', ['truena']));
  // One for the returned error and one for the exception, both on the channel that is not callada.
  assert.equal(fallas, 2);
  // Lo de una auditoría dice de cuál: nunca es la que esté abierta.
  const norte = comoTrabajo('/casa/norte', '2025');
  assert.equal(await pedir('tema:anotar', ['Sí', norte]), 'Sí en /casa/norte de 2025');
  // The last argument decides: here it is 'Sí', then a folder conocida rejects, then undefined.
  for (const argumentos of [['Sí'], ['Sí', comoTrabajo('/etc', '2025')], []])
    await assert.rejects(pedir('tema:anotar', argumentos), /ya no está en esta compu/);
  // The successful tema:ver leaves no line, while its failures do.
  assert.deepEqual(
    bitacora.lista().map(renglon => renglon.slice(9)),
    [
      'tema:guardar',
      'tema:ver: No se pudo.',
      'tema:ver: falló (no hay disco)',
      'tema:guardar: No se pudo.',
      'tema:guardar: falló (no hay disco)',
      'tema:anotar',
      ...Array(3).fill('tema:anotar: falló (Esa auditoría ya no está en esta compu.)'),
    ],
  );
});

test('lo que se pide mientras Linux despierta lo espera, a lo más 30 segundos', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const seguidas: string[] = [];
  // A new waiter per call keeps the stuck state of one case out of the others.
  const esperar = (nombre: string, revision: Promise<boolean> | null, activo = true) =>
    crearEsperarLinux({ activo: () => activo, enCurso: () => revision })().then(() =>
      seguidas.push(nombre),
    );
  const pasan = () => new Promise(r => setImmediate(r));
  let contesta = (_: boolean) => {};
  const nunca = new Promise<boolean>(() => {});
  void esperar('sin revisión', null);
  void esperar('en Mac', nunca, false);
  void esperar('trabada', nunca);
  void esperar('lista', new Promise(r => (contesta = r)));
  await pasan();
  assert.deepEqual(seguidas, ['sin revisión', 'en Mac']);
  contesta(true);
  await pasan();
  assert.deepEqual(seguidas.slice(2), ['lista']);
  t.mock.timers.tick(29_999);
  await pasan();
  assert.equal(seguidas.length, 3);
  t.mock.timers.tick(1);
  await pasan();
  assert.deepEqual(seguidas.slice(3), ['trabada']);
});

test('a un Linux trabado se le espera una vez, no en cada clic; cuando contesta se le vuelve a esperar', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const pasan = () => new Promise(r => setImmediate(r));
  let revision = new Promise<boolean>(() => {});
  const esperar = crearEsperarLinux({ activo: () => true, enCurso: () => revision });
  let siguen = 0;
  const clic = async () => {
    void esperar().then(() => siguen++);
    await pasan();
    return siguen;
  };
  assert.equal(await clic(), 0);
  t.mock.timers.tick(30_000);
  await pasan();
  // The time limit released the first click, and the second passed without waiting because trabado
  // was already set.
  assert.equal(await clic(), 2);
  // La que sigue tampoco ha contestado.
  let contesta = (_: boolean) => {};
  revision = new Promise(r => (contesta = r));
  assert.equal(await clic(), 3);
  contesta(true);
  await pasan();
  revision = new Promise(() => {});
  // The answer cleared trabado, so this new review is waited for and the count stays at 3.
  assert.equal(await clic(), 3);
});
