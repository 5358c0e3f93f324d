import assert from 'node:assert/strict';
import { readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { carpetaPasajera } from './archivos.ts';
import { lugarDeDatos } from './datos.ts';

test('si no se puede escribir en los datos se usa otra carpeta, siempre la misma, y se dice', () => {
  const casa = carpetaPasajera();
  const buena = join(casa, 'nueva', 'Varemo');
  assert.deepEqual([lugarDeDatos(buena).datos, lugarDeDatos(buena).sinDatos()], [buena, null]);
  assert.deepEqual(readdirSync(buena), []);

  writeFileSync(join(casa, 'archivo'), '');
  const mala = join(casa, 'archivo', 'Varemo');
  const { datos, sinDatos } = lugarDeDatos(mala);
  after(() => rmSync(datos, { recursive: true }));
  assert.ok(sinDatos()!.includes(mala));
  writeFileSync(join(datos, 'auditorias.json'), '{}');
  assert.equal(lugarDeDatos(mala).datos, datos);
  assert.deepEqual(readdirSync(datos), ['auditorias.json']);

  // Con el disco lleno tampoco hay dónde poner otra: se sigue hasta poder decirlo.
  const temporal = process.platform === 'win32' ? 'TEMP' : 'TMPDIR';
  const antes = process.env[temporal];
  process.env[temporal] = join(casa, 'archivo');
  const sinOtra = lugarDeDatos(mala);
  if (antes === undefined) delete process.env[temporal];
  else process.env[temporal] = antes;
  assert.deepEqual([sinOtra.datos, sinOtra.ventana], [mala, mala]);
});
