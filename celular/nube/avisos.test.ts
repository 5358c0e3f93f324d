import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearAvisos, soltarAvisos } from './avisos.ts';
import { SinSenal } from './pedir.ts';

test('los avisos sólo se ven prendidos si la nube sabe a dónde mandarlos', async () => {
  let suyo: object | null = null;
  const pushManager = {
    getSubscription: async () => suyo,
    subscribe: async () => (suyo = { endpoint: 'e', unsubscribe: async () => (suyo = null) }),
  };
  const [registro, permiso] = [{ pushManager }, 'granted'];
  const serviceWorker = { ready: Promise.resolve(registro), getRegistration: async () => registro };
  const Notification = { permission: permiso, requestPermission: async () => permiso };
  Object.defineProperty(globalThis, 'navigator', { value: { serviceWorker }, configurable: true });
  Object.assign(globalThis, { Notification, window: { PushManager: true, Notification } });
  let hay = false;
  const { avisos, cambiarAvisos } = crearAvisos(async metodo => {
    if (metodo === 'POST' && !hay) throw new SinSenal('Sin señal.');
    return { llave: 'k' };
  });
  assert.deepEqual(
    [await cambiarAvisos(true), await avisos()],
    [{ error: 'Sin señal.' }, 'apagados'],
  );
  hay = true;
  assert.deepEqual([await cambiarAvisos(true), await avisos()], [{ ok: true }, 'prendidos']);
  // Se emparejó otra vez: a ese acceso nadie le avisa.
  await soltarAvisos();
  assert.equal(await avisos(), 'apagados');
});
