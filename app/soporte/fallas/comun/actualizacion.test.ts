import assert from 'node:assert/strict';
import test from 'node:test';
import { type ComoVa, enVisita, fallaDe, limpiarAlAbrir } from './actualizacion.ts';
import { diagnosticoDe, loQuePaso } from './palabras.ts';

const AHORA = Date.UTC(2026, 9, 14, 12);
const hace = (minutos: number) => new Date(AHORA - minutos * 60_000).toISOString();
const DIAS = 24 * 60;
const intento = (mas: Record<string, unknown> = {}) => ({
  intento: { de: '0.0.4', a: '0.0.5', por: 'al_salir', cuando: hace(3), ...mas },
});
const bajada = (dias = 3) => ({ bajada: { version: '0.0.5', desde: hace(dias * DIAS) } });
const error = (mas: Record<string, unknown> = {}) => ({
  error: { codigo: 'ERR_CHECKSUM_MISMATCH', mensaje: 'x', paso: 'bajar', a: '0.0.5', ...mas },
});

test('una versión que no llegó se reconoce una sola vez, y sólo si de verdad debía llegar', () => {
  const casos: readonly [string | undefined, Record<string, unknown>, ComoVa?][] = [
    [undefined, {}],
    [undefined, intento({ cuando: hace(1) })],
    [undefined, intento({ cuando: 'ayer' })],
    ['no_se_instalo:0.0.4>0.0.5', intento()],
    ['no_se_instalo:0.0.4>0.0.5', intento({ cuando: hace(0), no_se_pudo: true })],
    // Mientras, se instaló otra.
    [undefined, intento({ de: '0.0.3' })],
    [undefined, intento({ a: '0.0.4' })],
    [undefined, bajada(2.9)],
    ['sin_instalar:0.0.4>0.0.5', bajada()],
    ['no_se_instalo:0.0.4>0.0.5', { ...intento(), ...bajada() }],
    [undefined, { ...intento({ cuando: hace(1) }), ...bajada() }],
    ['error:ERR_CHECKSUM_MISMATCH:0.0.5', error()],
    ['error:ERR_CHECKSUM_MISMATCH:', error({ a: null })],
    [undefined, error({ codigo: null })],
    // La que se retiró o la que espera a una visita no es una falla.
    [undefined, { ...intento(), ...bajada(), ...error() }, { retiradas: ['0.0.5'] }],
    [undefined, { ...intento(), ...bajada(), ...error() }, { fijada: '0.0.5' }],
    // Durante la visita salió otra: la que ya estaba bajada sigue esperando.
    [undefined, bajada(), { fijada: '0.0.6' }],
    // El error con que acabó un intento es esa misma falla.
    [undefined, { ...intento({ cuando: hace(1) }), ...error({ paso: 'instalar' }) }],
    // La segunda espera a la siguiente vuelta.
    [
      'error:ERR_CHECKSUM_MISMATCH:0.0.5',
      { ...bajada(), ...error() },
      { seConto: clave => clave.startsWith('sin_instalar') },
    ],
  ];
  for (const [clave, anotado, como] of casos)
    assert.equal(
      fallaDe(anotado, '0.0.4', { ahora: AHORA, ...como })?.clave,
      clave,
      JSON.stringify([anotado, como]),
    );
});

test('se dice qué pasó y qué sigue, a la persona y a quien la corrige', () => {
  const de = (anotado: Record<string, unknown>) => fallaDe(anotado, '0.0.4', { ahora: AHORA })!;
  assert.match(
    diagnosticoDe(de(intento())).falla,
    /^No se instaló la versión 0\.0\.5: .* seguía en la 0\.0\.4\.$/,
  );
  assert.match(loQuePaso(de(intento())).texto, /la próxima vez que cierres Varemo\.$/);
  const alSalir = de({ ...intento(), ...error({ codigo: 'EPERM', paso: 'instalar' }) });
  assert.deepEqual([alSalir.tipo, alSalir.codigo], ['no_se_instalo', 'EPERM']);
  assert.equal(loQuePaso(de(bajada())).titulo, 'Varemo 0.0.5 sigue sin instalarse');
  // La compu se quedó dormida en las vacaciones.
  assert.match(loQuePaso(de(bajada(17.5))).texto, /^Se bajó hace 17 días:/);
  const sinDestino = de(error({ a: undefined }));
  assert.equal(loQuePaso(sinDestino).titulo, 'No se pudo bajar Varemo nuevo');
  assert.equal(
    diagnosticoDe(sinDestino).falla,
    'El actualizador falló al bajarla la versión nueva (ERR_CHECKSUM_MISMATCH).',
  );
  assert.equal(loQuePaso(de(error({ paso: 'instalar' }))).titulo, 'No se instaló Varemo 0.0.5');
  // Sólo se promete lo que va a pasar.
  assert.match(loQuePaso(de(error({ codigo: 'ENOSPC' }))).texto, /le falta espacio.* en una hora/);
  assert.match(
    loQuePaso(de(error({ codigo: 'ERR_UPDATER_INVALID_SIGNATURE' }))).texto,
    /funciona igual\. Bájala de su página\.$/,
  );
  const noAbre = loQuePaso(de(error({ codigo: 'ERR_UPDATER_DOES_NOT_OPEN' })));
  assert.match(
    `${noAbre.titulo}. ${noAbre.texto}`,
    /no abre en esta compu.*la versión que sigue\.$/,
  );
});

test('al abrir se olvida lo que ya llegó; a la que espera una visita no le corren los días', () => {
  const todo = { ...intento(), ...bajada(), ...error(), reglas: {} };
  assert.deepEqual(limpiarAlAbrir(todo, '0.0.5'), { intento: null, bajada: null, error: null });
  assert.equal(limpiarAlAbrir(todo, '0.0.4'), null);
  assert.equal(limpiarAlAbrir(error({ a: null }), '0.0.9'), null);

  const detenida = enVisita(bajada(9), '0.0.5', AHORA)!;
  assert.equal(fallaDe(detenida, '0.0.4', { ahora: AHORA }), null);
  assert.deepEqual(enVisita(bajada(9), '0.0.6', AHORA), detenida);
  assert.equal(enVisita(bajada(9), null, AHORA), null);
});
