/*
 * Checks the rules for papers that wait for memory: how many run at once per amount of RAM, when a
 * wait deserves a notice, and how that notice reads. Raw queue data goes through esperanMemoria,
 * then revisarEspera with the list of waits already announced, and the result feeds the wording
 * functions. The clock is the fixed AHORA, so each wait length is exact.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { agentesAlaVez } from '../../../../cimientos/programas/comun/agentes.ts';
import { compuChica, consejos } from './compu_chica.ts';
import {
  esperanMemoria,
  type OpenApp,
  paraElRenglon,
  paraElVisor,
  paraLaNotificacion,
  revisarEspera,
} from './espera.ts';

const GB = 2 ** 30;
const MINUTO = 60_000;
/**
 * Months count from zero in Date.UTC, so this is 4 October 2026, 18:00 UTC.
 */
const AHORA = Date.UTC(2026, 9, 4, 18);
const hace = (minutos: number) => new Date(AHORA - minutos * MINUTO).toISOString();
const espera = (papel: string, minutos: number, tipo = 'memoria') => ({
  tipo,
  llave: `500~${papel}`,
  papel,
  trabajo: '/casa/Norte, S.A. de C.V',
  ejercicio: '2026',
  desde: hace(minutos),
  corrida: null,
});
const APPS: OpenApp[] = [
  { nombre: 'Google Chrome', bytes: 0, tamano: '2.1 GB' },
  { nombre: 'iTunes', bytes: 0, tamano: '640 MB' },
];

test('cuántos papeles a la vez sale de la memoria, y a la compu chica se le explica', () => {
  // The sizes come in pairs around each step: 11.9 gives 2 and 12 already gives 4, so a threshold
  // belongs to the larger count.
  const casos = [11.9, 12, 23.9, 24, 29.9, 30, 59.9, 60].map(gb => agentesAlaVez(gb * GB));
  assert.deepEqual(casos, [2, 4, 4, 6, 6, 8, 8, 10]);
  assert.match(compuChica(8.4 * GB, null, false)!.texto, /corre 2 papeles .* el doble: 4 a la vez/);
  assert.equal(compuChica(8.6 * GB, null, false), null);
  assert.match(consejos(7.9, true)[1], /^Reinicia la compu de vez en cuando \(Inicio/);
  assert.match(consejos(8, false)[1], /^Reinicia la compu: lleva 8 días sin reiniciarse \(menú/);
});

test('se avisa a los 5 minutos y se notifica una sola vez por espera', () => {
  // Kept between calls to pasan, so the steps below depend on their order: each one starts from
  // what the previous one announced.
  let avisadas: string[] = [];
  let desde = 0;
  const pasan = (minutos: number, ...papeles: string[]) => {
    // The minutes run forward from AHORA, hence the minus sign. With desde at 9, pasan(15) is a
    // wait of 6 minutes, past the 5 that a notice needs.
    const esperan = papeles.map(papel => ({ ...espera(papel, 0), desde: hace(-desde) }));
    const r = revisarEspera(esperanMemoria({ esperan }), avisadas, AHORA + minutos * MINUTO);
    avisadas = r.avisadas;
    return [r.aviso?.papeles.length ?? 0, r.notificar];
  };
  assert.deepEqual(pasan(4, 'Caja'), [0, false]);
  assert.deepEqual(pasan(6, 'Caja'), [1, true]);
  // Bancos joins a wait that was already notified, so the count rises to 2 without a second
  // notification.
  assert.deepEqual(pasan(7, 'Caja', 'Bancos'), [2, false], 'se le suma otro');
  assert.deepEqual(pasan(8), [0, false], 'ya nadie espera');
  desde = 9;
  assert.deepEqual(pasan(15, 'Caja'), [1, true], 'otra espera');
});

test('lo que no espera memoria o no dice desde cuándo no cuenta', () => {
  const mal = { ...espera('Caja', 1), desde: 'ayer' };
  // Three of the four drop out: another tipo, a date that cannot be parsed, and a null entry.
  const leidos = esperanMemoria({
    esperan: [espera('Caja', 1, 'limite'), mal, null, espera('B', 2)],
  });
  assert.deepEqual(
    leidos.map(uno => uno.papel),
    ['B'],
  );
  for (const nada of [null, {}, { esperan: 'x' }]) assert.deepEqual(esperanMemoria(nada), []);
});

test('el aviso dice quién espera, cuánto lleva y qué cerrar', () => {
  const momento = { abierta: '/otra/Sur', ano: '2027', ahora: AHORA, dias: 12, esWindows: false };
  const aviso = (...minutos: number[]) => {
    const papeles = esperanMemoria({ esperan: minutos.map((m, i) => espera(`Papel ${i}`, m)) });
    return revisarEspera(papeles, [], AHORA).aviso!;
  };
  const uno = paraElVisor(aviso(75), { ...momento, apps: APPS });
  assert.equal(
    uno.texto,
    '“Papel 0” (de Norte, S.A. de C.V) lleva 1 h 15 min esperando: esta compu tiene mucho abierto y no le queda memoria libre. Si cierras una de las apps de abajo, arranca solo; si no, “Arrancar ya” lo arranca aunque la compu vaya lenta, o déjala trabajando en la noche.',
  );
  assert.equal(uno.apps, 'Lo que más ocupa ahora: Google Chrome (2.1 GB) e iTunes (640 MB).');
  // The open audit is now the same client with another year, so the text names only the year,
  // 2026.
  const deOtroAno = { ...momento, abierta: '/casa/Norte, S.A. de C.V', apps: [] };
  assert.match(paraElVisor(aviso(6), deOtroAno).texto, /^“Papel 0” \(de 2026\) lleva/);
  // The paper with 1 minute still counts because the other has 60. Duration and llave both come
  // from the longest wait.
  const dos = paraElVisor(aviso(1, 60), { ...momento, apps: [] });
  assert.match(dos.texto, /^2 papeles llevan 1 h esperando.*lo que no uses, arrancan solos/);
  assert.deepEqual([dos.apps, dos.llave], [null, '500~Papel 1']);
  assert.match(paraElRenglon([]).cierra, /^Si cierras lo que no uses, arranca solo/);
  assert.match(paraLaNotificacion(aviso(6), AHORA).texto, /^“Papel 0” lleva 6 min esperando/);
});
