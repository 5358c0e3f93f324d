import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SE_FUE } from '../../../../escritorio/tipos.ts';
import { Bitacora } from './bitacora.ts';
import { EscritorioDePrueba } from './de-prueba.ts';
import { crearAlFallar } from './errores.ts';
import { crearEstado } from './estado.ts';

test('un error suelto se anota siempre, y a la persona se le dice uno a la vez', async t => {
  t.mock.method(console, 'error', () => {});
  const { escritorio, cajas } = new EscritorioDePrueba();
  const estado = crearEstado();
  const bitacora = new Bitacora();
  const marcados: string[] = [];
  const alFallar = crearAlFallar({
    estado,
    escritorio,
    marca: { error: mensaje => marcados.push(mensaje) },
    anotar: texto => bitacora.anotar(texto),
  });
  alFallar(new Error(SE_FUE));
  alFallar(new Error('uno'));
  alFallar('dos');
  assert.equal(cajas.length, 1);
  assert.match(cajas[0]!.detalle!, /^Error: uno\n/);
  await new Promise(r => setImmediate(r));
  alFallar(undefined);
  assert.equal(cajas.length, 2);
  await new Promise(r => setImmediate(r));
  estado.saliendo = true;
  alFallar(new Error('al salir'));
  assert.equal(cajas.length, 2);
  assert.deepEqual(marcados, [SE_FUE, 'uno', 'dos', 'undefined', 'al salir']);
  assert.equal(bitacora.lista().length, 5);
});
