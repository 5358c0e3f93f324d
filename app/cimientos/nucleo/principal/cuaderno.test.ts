import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import archivos from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { test } from 'node:test';
import { esRegistro } from '../comun/formas.ts';
import { carpetaPasajera, leerJson } from './archivos.ts';
import { crearCuaderno } from './cuaderno.ts';

const forma = (leido: unknown): Record<string, unknown> =>
  esRegistro(leido) ? leido : { danado: true };

test('los cambios hechos a la vez quedan todos, y lo dañado se aparta', async () => {
  const archivo = join(carpetaPasajera(), 'datos', 'ajustes.json');
  const cuaderno = crearCuaderno(archivo, forma);
  assert.deepEqual(await cuaderno.leer(), {});
  const claves = ['a', 'b', 'c'];
  await Promise.all(claves.map(clave => cuaderno.cambiar(antes => ({ ...antes, [clave]: 1 }))));
  assert.deepEqual(JSON.parse(readFileSync(archivo, 'utf8')), { a: 1, b: 1, c: 1 });

  writeFileSync(archivo, '{"a":');
  const otro = crearCuaderno(archivo, forma);
  await otro.cambiar(antes => ({ ...antes, b: 2 }));
  assert.deepEqual(await crearCuaderno(archivo, forma).leer(), { danado: true, b: 2 });
  assert.equal(readdirSync(join(archivo, '..')).filter(uno => uno.endsWith('.danado')).length, 1);
});

test('lo que no se pudo guardar no cuenta, y el siguiente cambio sí', async () => {
  const carpeta = carpetaPasajera();
  const archivo = join(carpeta, 'ajustes', 'uno.json');
  const cuaderno = crearCuaderno(archivo, forma);
  await cuaderno.leer();
  writeFileSync(join(carpeta, 'ajustes'), 'estorba');
  await assert.rejects(cuaderno.cambiar(() => ({ a: 1 })));
  assert.deepEqual(await cuaderno.leer(), {});
  const libre = crearCuaderno(join(carpeta, 'otro.json'), forma);
  mkdirSync(join(carpeta, 'otro.json'));
  await assert.rejects(libre.leer(), 'está, pero no se deja leer');
});

test('lo que un antivirus retiene un momento no se lee como si no hubiera nada', async t => {
  const archivo = join(carpetaPasajera(), 'uno.json');
  writeFileSync(archivo, '{"a": 1}');
  t.after(syncBuiltinESMExports);
  const retenido = Object.assign(new Error('EBUSY'), { code: 'EBUSY' });
  const unaVez = t.mock.method(archivos, 'readFile').mock;
  syncBuiltinESMExports();
  for (const leer of [crearCuaderno(archivo, forma).leer, () => leerJson(archivo)]) {
    unaVez.mockImplementationOnce((async () => Promise.reject(retenido)) as never);
    assert.deepEqual(await leer(), { a: 1 });
  }
});
