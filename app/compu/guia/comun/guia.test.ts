/*
 * Checks which guide steps each person gets, which one comes next and the sentences built from
 * them. The first tests feed facts and a saved record to `pasos` and compare ids, state and
 * closing text; another covers the wording for the trial paper. The last one follows the longer
 * path, from the account's answer through delSocio and delEncargado to the single card made by
 * loTuyo. They all work on plain data, with no page or network, and the tables of cases change
 * only what sets each person apart.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import type { AccountAnswer } from '../../../cimientos/nube/comun/registros.ts';
import { yoDe } from '../../../cimientos/nube/comun/yo.ts';
import type { PrimerosPasos } from '../../entrada/comun/registro.ts';
import { aviso, type Hechos, pasos, textoPrueba } from './pasos.ts';
import { delEncargado, delSocio, loTuyo } from './tuyo.ts';

/**
 * The starting point for the cases: not Windows, Linux not pending and nothing done yet. Each test
 * spreads its changes over it, so a new field in Hechos needs a value here.
 */
const NUEVA: Hechos = {
  windows: false,
  linuxListo: true,
  conectada: false,
  despacho: false,
  prueba: 'pendiente',
  auditorias: 0,
  avisos: false,
  administra: false,
  copia: false,
  invitada: false,
  socio: false,
};

test('cada quien ve los pasos que le tocan, y el que sigue', () => {
  // Each row holds the changes, the expected ids in order and the current one. In the second, the
  // account is already connected but Linux comes first and is missing, so it is the current step.
  // In the third, being a partner removes "prueba" and "carpetas".
  const casos: [Partial<Hechos>, string, string][] = [
    [{}, 'cuenta despacho avisos prueba carpetas', 'cuenta'],
    [
      { windows: true, linuxListo: false, administra: true, conectada: true },
      'linux cuenta despacho copia avisos prueba carpetas',
      'linux',
    ],
    [{ socio: true, conectada: true }, 'cuenta despacho avisos', 'despacho'],
  ];
  for (const [cambios, ids, actual] of casos) {
    const guia = pasos({ ...NUEVA, ...cambios }, {});
    assert.deepEqual([guia.pasos.map(({ id }) => id).join(' '), guia.actual], [ids, actual]);
  }
});

test('lo saltado cuenta como atendido, menos Linux, y al acabar se dice dónde se hace', () => {
  // "linux" is marked as skipped too, precisely to prove that `pasos` ignores it.
  const saltados = Object.fromEntries(
    ['linux', 'cuenta', 'despacho', 'avisos', 'prueba', 'carpetas'].map(id => [id, 'saltado']),
  ) as PrimerosPasos['pasos'];
  // Without `despues: true` there would be no notice to check, because `aviso` returns null.
  const registro = { pasos: saltados, despues: true } as PrimerosPasos;
  const sinLinux = pasos({ ...NUEVA, windows: true, linuxListo: false }, registro);
  assert.deepEqual([sinLinux.actual, sinLinux.completo], ['linux', false]);
  // Skipping a step doesn't remove its block; only doing it does. "avisos" is absent because it
  // doesn't depend on Linux or on the account.
  assert.deepEqual(
    sinLinux.pasos.filter(({ bloqueo }) => bloqueo).map(({ id }) => id),
    ['cuenta', 'despacho', 'prueba', 'carpetas'],
    'sin Linux no se puede ninguno de éstos',
  );
  // Five skipped steps count as attended and Linux doesn't, hence 5 of 6.
  assert.equal(aviso(sinLinux, registro)?.texto, 'Primeros pasos · 5 de 6');
  // Outside Windows there is no Linux step, so the same record now completes the guide.
  const { completo, acabo, listo } = pasos(NUEVA, registro);
  assert.ok(completo);
  assert.equal(acabo, 'Falta tu cuenta de Claude', 'sin ella no se trabaja');
  assert.equal(pasos({ ...NUEVA, conectada: true }, registro).acabo, 'Varemo está listo');
  // Five steps were skipped but only two are named: the sentence lists just those done in Tu
  // cuenta.
  assert.match(listo, /: tu cuenta de Claude y tu despacho, en Configuración › Tu cuenta\.$/);
});

test('el papel de prueba dice cuánto tardó, y que se abra sólo si sigue ahí', () => {
  // 0.2 rounds to 0 and is raised to 1, so it never says "0 minutos"; with the paper removed, the
  // invitation to open it goes too.
  assert.equal(
    textoPrueba('listo', { minutos: 0.2, quitada: true }),
    'Varemo funciona en esta compu: el papel de prueba tardó 1 minuto.',
  );
  assert.match(textoPrueba('revisado', { minutos: 2.4 })!, /tardó 2 minutos\. Ábrelo/);
  const espera = { razon: 'espera a que regrese el internet', llave: null };
  assert.match(
    textoPrueba('en_fila', { espera })!,
    /arranca\. Espera a que regrese el internet\. /,
  );
  // This reason already ends in a full stop. It is stripped before the sentence adds its own, so
  // "a. m." isn't followed by two.
  const limite = { razon: 'espera a que se renueve tu límite, a las 4:50 a. m.', llave: null };
  assert.match(textoPrueba('en_fila', { espera: limite })!, /a las 4:50 a\. m\. Luego/);
  // With a key the reason is ignored and the memory sentence is used.
  assert.match(textoPrueba('en_fila', { espera: { ...espera, llave: 'x' } })!, /memoria libre/);
});

test('«Lo tuyo» junta en una tarjeta lo que a esa persona le toca', () => {
  const nube: AccountAnswer = { estado: 'activa', ve_vistas: true, copia_socio: true };
  // Each row has a name, the account's answer (null without a cloud), the saved record and the
  // expected text; undefined means nothing is announced. In the row about the phone, the skipped
  // "asi" counts and the merely seen "celular" doesn't, which gives 1 of 5.
  const casos: [string, AccountAnswer | null, PrimerosPasos, string | undefined][] = [
    ['quien trabaja solo', null, {}, 'Lo tuyo al llevar tus auditorías · 0 de 4'],
    ['un socio', { ...nube, rol: 'socio' }, {}, 'Lo tuyo como socio · 0 de 5'],
    [
      'un socio que no decide',
      { ...nube, rol: 'socio', decide_a_distancia: false },
      {},
      'Lo tuyo en “Del despacho” · 0 de 2',
    ],
    ['las dos cosas', { ...nube, rol: 'encargado' }, {}, 'Lo tuyo como encargado y socio · 0 de 9'],
    [
      'el titular que no ha dicho su papel',
      { estado: 'activa', rol: 'socio', rol_asignado: null },
      {},
      'Lo tuyo al llevar tus auditorías · 0 de 6',
    ],
    ['un auxiliar', { estado: 'activa', titular: false, rol: null }, {}, undefined],
    ['un auxiliar con un papel', { ...nube, titular: false, rol: null }, {}, undefined],
    [
      'picar el celular no lo conecta',
      { ...nube, rol: 'socio' },
      { socio: { pasos: { celular: 'visto', asi: 'saltado' } } },
      'Lo tuyo como socio · 1 de 5',
    ],
    [
      'cerrar uno no cierra la tarjeta de los dos',
      { ...nube, rol: 'encargado' },
      { socio: { cerrado: '2026-12-01' } },
      'Lo tuyo como encargado y socio · 0 de 9',
    ],
  ];
  for (const [quien, datos, registro, dice] of casos) {
    const yo = yoDe(datos ? { datos } : { sinNube: true });
    const tuyo = loTuyo({
      socio: delSocio(datos),
      encargado: delEncargado(yo, registro, true),
      registro,
    });
    // The optional chaining gives undefined both without a card and without a notice, so those
    // rows don't tell the two apart. The name goes as the message to show which row failed.
    assert.equal(tuyo?.aviso?.texto, dice, quien);
  }
});
