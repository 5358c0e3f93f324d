/*
 * Drives recibir, with llevar as its transport, against a loopback HTTP server where the path
 * picks how the reply misbehaves. Each limit is reached alone: total time by a drip, silence by
 * one byte and nothing more, size by 5000 bytes against a tope of 1000. All three must keep the
 * status and give a null body, because the headers had already arrived.
 */
import assert from 'node:assert/strict';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { after, test } from 'node:test';
import { paciencia } from '../../../../escritorio/paciencia.mjs';
import { llevar } from './llevar.ts';
import { recibir } from './recibir.ts';

test('una respuesta que gotea, que se calla o que no acaba termina a su hora', async () => {
  const servidor = createServer(({ url }, respuesta) => {
    respuesta.write('x'.repeat(url === '/mucho' ? 5000 : 1));
    if (url === '/entera') respuesta.end();
    if (url !== '/gotea') return;
    // A byte every 50 ms keeps refreshing the silence timer, so only enTotal can end this reply.
    const reloj = setInterval(() => respuesta.write('x'), 50);
    respuesta.on('close', () => clearInterval(reloj));
  });
  after(() => {
    servidor.close();
    servidor.closeAllConnections();
  });
  await new Promise<void>(listo => servidor.listen(0, '127.0.0.1', listo));
  const base = `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`;
  async function pedir(ruta: string, enTotal: number, callada = enTotal) {
    const limites = { enTotal, callada, tope: 1000 };
    const { hora, ...dicho } = { hora: 0, ...(await recibir(base + ruta, {}, limites, llevar)) };
    // Con la hora de quien contestó, si llegó a contestar.
    assert.ok('tardo' in dicho || Math.abs(hora - Date.now()) < 60_000);
    return dicho;
  }
  assert.deepEqual(await pedir('/entera', 60_000), { codigo: 200, cuerpo: Buffer.from('x') });
  for (const [ruta, enTotal, callada] of [
    ['/gotea', Math.min(paciencia(1000), 5000), 60_000],
    ['/callada', 60_000, Math.min(paciencia(1000), 5000)],
    ['/mucho', 60_000, 60_000],
  ] as const)
    assert.deepEqual(await pedir(ruta, enTotal, callada), { codigo: 200, cuerpo: null }, ruta);
});
