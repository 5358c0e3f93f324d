/*
 * Checks the help answers with a false opener that notes each address and replies with `sePudo`,
 * so nothing real is opened. The page's data is checked apart, by its exact keys.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { AVISO, CORREO, crearAyuda, datos } from './ayuda.ts';

test('desde la ayuda sólo se abren el aviso completo y un correo a soporte', async () => {
  const abiertas: string[] = [];
  let sePudo = true;
  const { abrirAyuda } = crearAyuda(async direccion => {
    abiertas.push(direccion);
    return sePudo;
  });
  assert.equal(await abrirAyuda('aviso'), true);
  assert.equal(await abrirAyuda('correo'), true);
  for (const otra of ['constructor', 'https://otra.invalid', '', null, ['aviso']])
    assert.equal(await abrirAyuda(otra as 'aviso'), false);
  // Two entries after seven calls: the rejected names never reached the opener. 'constructor' is
  // among them because every plain object inherits it.
  assert.deepEqual(abiertas, [AVISO.completo, `mailto:${CORREO}?subject=Ayuda%20con%20Varemo`]);
  sePudo = false;
  assert.equal(await abrirAyuda('aviso'), false);
});

test('la página recibe el aviso corto sin la dirección del completo', () => {
  assert.deepEqual(Object.keys(datos().aviso!), ['texto', 'version', 'fecha']);
  assert.match(datos().aviso!.texto, /sin datos de tus clientes/);
});
