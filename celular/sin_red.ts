// La página misma, guardada en el celular: sin señal abre igual. Lo de las auditorías no pasa por aquí: está cifrado aparte.
/// <reference lib="webworker" />
export {};

declare const self: ServiceWorkerGlobalScope;
/** Cambia con cualquier archivo de la página: así se cambian todos juntos, nunca unos nuevos con otros viejos. */
declare const SELLO: string;
declare const ARCHIVOS: string[];

async function guardar(): Promise<void> {
  const caja = await caches.open(SELLO);
  await caja.addAll(ARCHIVOS.map(uno => new Request(uno, { cache: 'reload' })));
  await self.skipWaiting();
}

async function quitarLosDeAntes(): Promise<void> {
  for (const una of await caches.keys()) if (una !== SELLO) await caches.delete(una);
  await self.clients.claim();
}

async function deAqui(pedido: Request): Promise<Response> {
  const hay = await caches.match(pedido, { cacheName: SELLO, ignoreSearch: true });
  return hay ?? fetch(pedido);
}

self.addEventListener('install', e => e.waitUntil(guardar()));
self.addEventListener('activate', e => e.waitUntil(quitarLosDeAntes()));
self.addEventListener('fetch', e => {
  const suya = e.request.url.startsWith(self.registration.scope);
  if (e.request.method === 'GET' && suya) e.respondWith(deAqui(e.request));
});

// El aviso viene vacío: lo que dice es siempre lo mismo.
self.addEventListener('push', e =>
  e.waitUntil(
    self.registration.showNotification('Varemo', {
      body: 'Hay algo nuevo para ti.',
      tag: 'varemo',
      lang: 'es-MX',
      icon: 'icono.png',
    }),
  ),
);

async function abrirla(): Promise<void> {
  const [abierta] = await self.clients.matchAll({ type: 'window' });
  if (abierta) await abierta.focus();
  else await self.clients.openWindow('./');
}

self.addEventListener('notificationclick', e => {
  e.notification.close();
  e.waitUntil(abrirla());
});
