import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { crearGente } from '../de-prueba.ts';

test('la nube dice qué versiones hay y las entrega', async () => {
  const { nube, pedir } = await crearGente();
  const versiones = async (quien: string) => {
    const {
      claude_code: _,
      descarga: __,
      ...dichas
    } = (await pedir(quien, 'GET /v1/version')).dicho;
    return dichas;
  };
  const { ultima } = await versiones('titular');
  mkdirSync(nube.publicadas, { recursive: true });
  const poner = (nombre: string, dicho: string) =>
    writeFileSync(join(nube.publicadas, nombre), dicho);
  assert.deepEqual(await versiones('extraña'), { minima: '0.0.1', ultima });

  poner('latest.yml', 'version: 0.9.0\nmedida: 3\n');
  poner('latest-linux.yml', 'version: 0.10.0\n');
  poner('pruebas.yml', 'version: 0.11.0\n');
  poner('versiones.json', '{ "minima": "0.2.0", "retiradas": ["0.9.1"], "pruebas": true }');
  const todas = {
    minima: '0.2.0',
    ultima: '0.10.0',
    retiradas: ['0.9.1'],
    pruebas: { ultima: '0.11.0' },
  };
  assert.deepEqual(await versiones('extraña'), todas);
  assert.deepEqual(await versiones('titular'), { ...todas, canal: 'pruebas' });

  const bajar = async (nombre: string, rango?: string) => {
    const headers: Record<string, string> = rango ? { Range: rango } : {};
    const r = await fetch(`${nube.direccion}/versiones/${nombre}`, { headers });
    return [r.status, await r.text()];
  };
  assert.deepEqual(await bajar('latest-linux.yml'), [200, 'version: 0.10.0\n']);
  assert.deepEqual(await bajar('latest-linux.yml', 'bytes=9-12'), [206, '0.10']);
  assert.deepEqual(await bajar('latest-linux.yml', 'bytes=900-912'), [416, '']);
  assert.deepEqual(await bajar('falta.yml'), [404, '']);
  assert.equal((await bajar('..%2Fnube.json'))[0], 401);
});
