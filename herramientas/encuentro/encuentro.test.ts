import assert from 'node:assert/strict';
import { test } from 'node:test';
import { armarCasa, sistemaDePrueba } from '../../app/asistente/sesiones/principal/de-prueba.ts';
import { encontrarse } from './encuentro.ts';

test('el primer encuentro dice qué hace y qué no quien contesta, y que es el suplente', {
  skip: process.platform !== 'linux',
}, async () => {
  const casa = await armarCasa();
  const { entorno } = sistemaDePrueba(casa);
  const { suplente, hallado } = await encontrarse(entorno);
  assert.equal(suplente, true);
  assert.deepEqual(
    hallado.filter(uno => !uno.bien),
    [],
  );
  const sinCuenta = await encontrarse({ ...entorno, VAREMO_SUPLENTE_CUENTA: 'ninguna' });
  const cuenta = sinCuenta.hallado.find(uno => uno.que.startsWith('La cuenta'));
  assert.match(cuenta?.dicho ?? '', /tu cuenta de Claude se desconectó/);
});
