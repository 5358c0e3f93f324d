import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearGente } from '../de-prueba.ts';
import { AL_DIA } from './diagnosticos.ts';

test('la nube revisa cada diagnóstico, le pone su folio y no recibe de más', async () => {
  const { nube, pedir } = await crearGente();
  const { diagnosticos } = nube.datos.despacho;
  const diagnostico = {
    origen: 'papel',
    datos: { varemo: '0.1.0', otra: 'x' },
    app: ['10:00:01 todo bien'],
    corrida: ['abre /home/ana/Roca/x.xlsx', 'saldo de 1,234,567.00'],
  };
  const { codigo, dicho } = await pedir('nadie', 'POST /v1/diagnostico', { diagnostico });
  assert.equal(codigo, 200);
  assert.match(dicho.id, /^D-\d{8}-\d{6}-[0-9a-f]{6}$/);
  assert.equal(dicho.folio, `D-${dicho.id.slice(-6).toUpperCase()}`);
  assert.equal(diagnosticos[0]!.limpio, false);
  assert.deepEqual(diagnosticos[0]!.diagnostico, {
    origen: 'papel',
    datos: { varemo: '0.1.0' },
    preparar: [],
    app: ['10:00:01 todo bien'],
    corrida: ['abre «ruta»'],
  });
  assert.equal((await pedir('titular', 'POST /v1/diagnostico', {})).codigo, 400);
  const [uno] = diagnosticos;
  await pedir('nadie', 'POST /v1/diagnostico', { diagnostico: uno!.diagnostico });
  assert.equal(diagnosticos[1]!.limpio, true);
  while (diagnosticos.length < AL_DIA) diagnosticos.push(uno!);
  assert.equal((await pedir('nadie', 'POST /v1/diagnostico', { diagnostico })).codigo, 429);
  assert.equal((await pedir('titular', 'POST /v1/diagnostico', { diagnostico })).codigo, 200);
});
