import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearSinGuardar } from './sin_guardar.ts';

test('que la carpeta del equipo no deja guardar se dice una vez, aunque ahí falle más de una cosa', () => {
  let veces = 0;
  const contar = () => void veces++;
  const [legajo, compus] = [crearSinGuardar(contar), crearSinGuardar(contar)];
  const pasa = (quien: typeof legajo, ...seGuardo: boolean[]) => {
    for (const si of seGuardo) quien('/a', si);
    return veces;
  };
  assert.equal(pasa(compus, false, true, false), 0, 'OneDrive la tuvo ocupada un momento');
  assert.equal(pasa(compus, false, false), 1);
  assert.equal(pasa(legajo, false, false, false), 1);
  pasa(compus, true);
  pasa(legajo, true);
  assert.equal(pasa(legajo, false, false), 2, 'se arregló y volvió a pasar');
});
