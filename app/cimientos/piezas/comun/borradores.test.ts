/*
 * Pins down how unsent text is kept, aged, evicted, moved and attributed, using the in-memory
 * store that `almacenDe(null)` builds afresh per case. Drafts share one JSON object under `LLAVE`,
 * and its key order serves as their age. A write therefore moves a draft to the end, while
 * eviction starts at the front. Passing `ahora` by hand lets the expiry checks run without
 * waiting.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  AVISO,
  almacenDe,
  avisoDe,
  dePendiente,
  guardar,
  LLAVE,
  llaveDe,
  loQueSiguio,
  mudar,
  quitar,
  traer,
} from './borradores.ts';

const DIA = 86_400_000;

test('la llave pide todas sus partes', () => {
  assert.equal(llaveDe('nota', ' Ferretería  del\nNorte ', 2026), 'nota|Ferretería del Norte|2026');
  // An empty list fails on its length; in the others the second part cleans down to an empty
  // string, which rejects the whole key.
  for (const partes of [[], ['nota', ''], ['nota', null], ['nota', '  ']])
    assert.equal(llaveDe(...partes), null);
  assert.equal(dePendiente({ llave: 'ana:P3', id: 'P3' }, 'luis'), 'ana:P3');
  assert.equal(dePendiente({ id: 'P3' }, 'luis'), 'luis:P3');
  assert.equal(dePendiente({}, 'luis'), '');
});

test('un borrador regresa como se escribió hasta que se manda, se borra o envejece', () => {
  const almacen = almacenDe(null);
  assert.equal(guardar(almacen, 'a', ' falta\nla  firma ', 0), true);
  assert.equal(traer(almacen, 'a', 59 * DIA), ' falta\nla  firma ');
  // The limit is 60 days from `cuando`, here 0: day 59 still returns the text, day 61 gives an
  // empty string although the entry stays stored.
  assert.equal(traer(almacen, 'a', 61 * DIA), '');
  guardar(almacen, 'a', '  \n');
  assert.equal(almacen.getItem(LLAVE), '{}');
  guardar(almacen, 'a', 'x'.repeat(50_000));
  assert.equal(traer(almacen, 'a').length, 50_000);
  quitar(almacen, 'a');
  assert.equal(traer(almacen, 'a'), '');
  assert.equal(guardar(almacen, null, 'sin llave'), false);
});

test('de lo que se escribió mientras salía un mensaje se queda lo que no se mandó', () => {
  for (const [escrito, sigue] of [
    ['Los activos ', ''],
    ['Los activos, sin el terreno', 'sin el terreno'],
    ['Otra cosa', 'Otra cosa'],
  ] as const)
    assert.equal(loQueSiguio(escrito, 'Los activos'), sigue);
  assert.equal(loQueSiguio('Los activos', ''), '', 'se contestó con otro botón');
});

test('lo que escribió otra persona en la misma compu dice de quién es', () => {
  const almacen = almacenDe(null);
  const entra = (quien: string) => almacen.setItem('varemo-quien', quien);
  // Saved before a name exists, so the entry has no `de` and later falls back to the plain notice.
  guardar(almacen, 'sin nombre', 'falta la firma');
  entra('Ana Solís');
  guardar(almacen, 'a', 'falta la firma');
  assert.equal(avisoDe(almacen, 'a'), AVISO);
  entra('Luis Mora');
  assert.equal(avisoDe(almacen, 'a'), 'Aquí sigue lo que escribió Ana Solís y no mandó.');
  assert.equal(avisoDe(almacen, 'sin nombre'), AVISO);
  mudar(almacen, 'a', 'b');
  assert.equal(avisoDe(almacen, 'b'), 'Aquí sigue lo que escribió Ana Solís y no mandó.');
});

test('quedan los 40 más nuevos, y escribir de nuevo renueva', () => {
  const almacen = almacenDe(null);
  for (let i = 0; i < 40; i++) guardar(almacen, `nota|${i}`, 'algo');
  guardar(almacen, 'nota|0', 'otra vez');
  // After `nota|0` is rewritten the order is 1 to 39, then 0. These 39 new drafts push out exactly
  // 1 to 39, so one more save drops `nota|0`.
  for (let i = 40; i < 79; i++) guardar(almacen, `nota|${i}`, 'algo');
  assert.equal(traer(almacen, 'nota|1'), '');
  assert.equal(traer(almacen, 'nota|0'), 'otra vez');
  guardar(almacen, 'nota|79', 'algo');
  assert.equal(traer(almacen, 'nota|0'), '');
});

test('donde ya no caben se van los más viejos, y el nuevo queda entero', () => {
  const deVerdad = almacenDe(null);
  const chico = {
    ...deVerdad,
    // Refuses values over 1000 characters. Three drafts of 250 fit; adding 600 overflows until `a`
    // and `b` are dropped, leaving `c` and `d`.
    setItem(nombre: string, valor: string) {
      if (valor.length > 1000) throw new Error('lleno');
      deVerdad.setItem(nombre, valor);
    },
  };
  for (const llave of ['a', 'b', 'c']) guardar(chico, llave, llave.repeat(250));
  assert.equal(guardar(chico, 'd', 'd'.repeat(600)), true);
  assert.deepEqual(
    ['a', 'b', 'c', 'd'].map(llave => traer(chico, llave).length),
    [0, 0, 250, 600],
  );
  // Older drafts are dropped only from the working copy. As no write succeeds, the stored JSON
  // still holds `d`.
  assert.equal(guardar(chico, 'e', 'e'.repeat(2000)), false);
  assert.equal(traer(chico, 'd').length, 600);
});

test('un guardado roto cuenta como vacío y uno bloqueado no truena', () => {
  for (const roto of ['{', '[1]', '7', 'null']) {
    const almacen = almacenDe(null);
    almacen.setItem(LLAVE, roto);
    assert.equal(traer(almacen, 'a'), '');
    assert.equal(guardar(almacen, 'a', 'sigue'), true);
    assert.equal(traer(almacen, 'a'), 'sigue');
  }
  const truena = () => {
    throw new Error('bloqueado');
  };
  const bloqueado = almacenDe({ getItem: truena, setItem: truena });
  guardar(bloqueado, 'a', 'en memoria');
  assert.equal(traer(bloqueado, 'a'), 'en memoria');
  // With reads working and writes failing, the new draft is the sole entry, so `escribir` gives up
  // and returns false instead of throwing.
  assert.equal(guardar({ getItem: () => null, setItem: truena }, 'a', 'x'), false);
});
