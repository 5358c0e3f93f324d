import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pedir, SinSenal } from './pedir.ts';

test('con poca señal se espera a que suba una foto, y lo que ya no avanza se corta', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  /** Contesta a los tantos segundos, si nadie lo corta antes. */
  const nube = (segundos: number) =>
    t.mock.method(
      ...([globalThis, 'fetch'] as const),
      (_: unknown, { signal }: RequestInit) =>
        new Promise<Response>((bien, mal) => {
          signal!.addEventListener('abort', () => mal(signal!.reason));
          setTimeout(() => bien(Response.json({ ok: true })), segundos * 1000);
        }),
    );
  nube(150);
  const conFoto = pedir('', 'POST', '/v1/conteos', { pieza: 'x'.repeat(700_000) });
  const sinNada = pedir('', 'POST', '/v1/conteos', { pieza: 'x' });
  const seCorto = assert.rejects(sinNada, SinSenal);
  t.mock.timers.tick(150_000);
  assert.deepEqual(await conFoto, { ok: true });
  await seCorto;
});
