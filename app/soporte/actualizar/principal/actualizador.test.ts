/*
 * Drives an Actualizador through a fake updater: the tests emit the events a real one would send,
 * then check what the Actualizador answers, what it asked of the updater and what it passed on to
 * be remembered. Emitting is synchronous, so an assertion can follow right after. The fake's
 * search rejects every time, and the Actualizador has to swallow that; failures reach it only
 * through the error event.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { INCOMPLETA } from '../comun/registros.ts';
import { Actualizador, type CambioDelActualizador } from './actualizador.ts';
import { UpdaterDePrueba } from './de-prueba.ts';

const falla = (message: string, code?: string) => Object.assign(new Error(message), { code });

function armar() {
  const updater = new UpdaterDePrueba();
  const anotado: CambioDelActualizador[] = [];
  let hora = 0;
  const actualizador = new Actualizador({
    updater,
    alAnotar: cambio => anotado.push(cambio),
    // Each reading moves the clock one hour, from 00:00 on 12 November (months count from 0), so
    // an expected 00:00 also proves that nothing read the clock earlier.
    ahora: () => new Date(Date.UTC(2026, 10, 12, hora++)),
  });
  assert.equal(actualizador.iniciar(), true);
  return {
    updater,
    actualizador,
    anotado,
    bajo: (version: string) => updater.emit('bajada', { version }),
  };
}

test('sin actualizador no se actualiza sola ni se le pide nada', () => {
  const solo = new Actualizador();
  solo.ponerCanal('pruebas');
  solo.revisarRetiradas(['0.0.5']);
  const hecho = [
    solo.iniciar(),
    solo.sola,
    solo.lista,
    solo.instalaAlSalir(),
    solo.buscar('0.0.5'),
  ];
  // Five answers plus reabrir make the six that must be false.
  assert.deepEqual([...hecho, solo.reabrir()], Array(6).fill(false));
});

test('lo bajado se instala, y desde cuándo está se anota una vez', () => {
  const { updater, actualizador, anotado, bajo } = armar();
  assert.equal(actualizador.buscar('0.0.5', 'pruebas'), true);
  // The search runs synchronously up to its first wait, so the request is already recorded here,
  // with the channel set before it.
  assert.deepEqual(updater.pedido, [['buscar', 'pruebas']]);
  assert.equal(actualizador.reabrir(), false);
  updater.emit('hay');
  bajo('0.0.5');
  bajo('0.0.5');
  // The repeated event still clears the error but carries no bajada, so the date of the first
  // download isn't overwritten.
  assert.deepEqual(anotado, [
    { error: null, bajada: { version: '0.0.5', desde: '2026-11-12T00:00:00.000Z' } },
    { error: null },
  ]);
  // The answer is false because 0.0.5 is already downloaded, yet the channel is changed before
  // that check: without one given it goes from pruebas to latest.
  assert.equal(actualizador.buscar('0.0.5'), false);
  assert.deepEqual([updater.canal, updater.permiteAnteriores], ['latest', false]);
  assert.equal(actualizador.buscar('0.0.6'), true);
  // Looking for 0.0.6 doesn't discard 0.0.5, which can still be installed meanwhile.
  assert.equal(actualizador.reabrir(), true);
  assert.deepEqual(updater.pedido.at(-1), ['instalar', { callado: true, reabre: true }]);

  // En la Mac, hasta que la tiene el instalador del sistema; la que sigue empieza otra vez.
  assert.deepEqual(
    ['linux', 'darwin'].map(p => actualizador.instalaAlSalir(p as 'linux')),
    [true, false],
  );
  actualizador.enSquirrel = true;
  assert.equal(actualizador.instalaAlSalir('darwin'), true);
  bajo('0.0.6');
  assert.equal(actualizador.instalaAlSalir('darwin'), false);
});

test('una retirada o fijada por una visita no se instala, ni al acabar de bajarse', () => {
  const { updater, actualizador, bajo } = armar();
  bajo('0.0.5');
  // The padded entry has to match 0.0.5, and the ones that are not versions must do no harm.
  actualizador.revisarRetiradas([' 0.0.5 ', 'todas', 5]);
  assert.deepEqual([actualizador.lista, updater.instalaAlSalir], [false, false]);
  assert.deepEqual([actualizador.reabrir(), actualizador.buscar('0.0.5')], [false, false]);
  // Tampoco cuenta como que ya se bajó una: si la que sigue no se puede, la persona la baja de su página.
  assert.equal(actualizador.buscar('0.0.6'), true);
  // With 0.0.5 withdrawn, lista is false and can't make up for the failure, so sola turns false
  // and atorada has something to say.
  updater.emit('error', falla('no está', 'HTTP_ERROR_404'));
  assert.equal(actualizador.atorada, 'se intenta');
  // A value that is no list leaves nothing withdrawn, and the download kept all along becomes
  // installable again.
  actualizador.revisarRetiradas('nada');
  assert.deepEqual([actualizador.lista, updater.instalaAlSalir], [true, true]);

  actualizador.fijar(true);
  // Finishing a download recalculates instalaAlSalir, which must stay false while the visit lasts.
  bajo('0.0.6');
  assert.deepEqual([updater.instalaAlSalir, actualizador.instalaAlSalir('linux')], [false, false]);
  actualizador.fijar(false);
  assert.equal(actualizador.instalaAlSalir('linux'), true);
});

test('de las fallas se anotan las que alguien puede arreglar, con su paso', () => {
  // Message, code, and the code expected in the note, or null when nothing is noted. The net::ERR_
  // row is dropped for its message despite its code; the ShipIt row counts without having one.
  const casos: [string, string | undefined, string | null][] = [
    ['no está', 'HTTP_ERROR_404', 'HTTP_ERROR_404'],
    ['la nube descansa', 'HTTP_ERROR_503', null],
    ['se cortó', 'ECONNRESET', null],
    ['net::ERR_NAME_NOT_RESOLVED', 'ERR_UPDATER_X', null],
    ['algo pasó', undefined, null],
    ['ShipIt no pudo', undefined, 'sin código'],
  ];
  for (const [mensaje, codigo, contado] of casos) {
    const { updater, actualizador, anotado } = armar();
    actualizador.buscar('0.0.5');
    updater.emit('hay');
    updater.emit('error', falla(mensaje, codigo));
    assert.equal(actualizador.sola, false, mensaje);
    const cuando = '2026-11-12T00:00:00.000Z';
    const error = { codigo: contado, mensaje, paso: 'bajar', a: '0.0.5', cuando };
    assert.deepEqual(anotado, contado ? [{ error }] : [], mensaje);
    // La próxima búsqueda empieza de nuevo.
    assert.deepEqual([actualizador.buscar('0.0.5'), actualizador.sola], [true, true]);
  }
});

test('a la que le quitaron archivos se baja otra vez, y mientras no se ofrece', () => {
  const { updater, actualizador, bajo } = armar();
  actualizador.buscar('0.0.5', 'pruebas');
  bajo('0.0.5');
  // Emptied so that only the search started by the error shows up below.
  updater.pedido = [];
  updater.emit('error', falla('Le faltan archivos', INCOMPLETA));
  assert.deepEqual([actualizador.lista, actualizador.sola], [false, true]);
  // The channel is read back from the updater, so the repeated search stays on pruebas instead of
  // falling to the default.
  assert.deepEqual(updater.pedido, [['buscar', 'pruebas']]);
  bajo('0.0.5');
  assert.equal(actualizador.lista, true);
});

test('una firma que no es deja de actualizarse sola; una conexión cortada, no', () => {
  const { updater, actualizador, bajo } = armar();
  bajo('0.0.5');
  updater.emit('error', falla('signal is aborted without reason', 'ABORT_ERR'));
  // Ni el disco de quien se llama así.
  updater.emit('error', falla("EPERM: no, open 'C:\\Users\\Firma Ruiz\\x'", 'EPERM'));
  // There is a failure, but 0.0.5 is still ready, so sola holds as long as automatica wasn't
  // turned off.
  assert.equal(actualizador.sola, true);
  updater.emit('error', falla('La firma no es la de Varemo', 'ERR_UPDATER_INVALID_SIGNATURE'));
  assert.deepEqual([actualizador.sola, actualizador.buscar('0.0.6')], [false, false]);
  // Lo que ya se había bajado tampoco se instala sin que nadie lo sepa.
  assert.equal(updater.instalaAlSalir, false);
});
