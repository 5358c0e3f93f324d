import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { createServer as createServerSeguro } from 'node:https';
import { createServer, type Socket } from 'node:net';
import { delimiter, join } from 'node:path';
import { after, test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { pythonAparte } from '../de-prueba.ts';

const BIEN = 'HTTP/1.1 200 OK\r\n';
const gotear = (quien: Socket, texto: string) => {
  let n = 0;
  const reloj = setInterval(() => quien.write(texto[n++ % texto.length]!), 100);
  quien.on('close', () => clearInterval(reloj));
};

/** Cómo contesta cada dirección, y en qué acaba quien la pide. */
const MODOS: Record<string, [contesta: (quien: Socket) => unknown, acaba: string]> = {
  entera: [quien => quien.end(`${BIEN}Content-Length: 4\r\n\r\nhola`), '200 4'],
  dice_que_no: [quien => quien.end('HTTP/1.1 404 No\r\nContent-Length: 2\r\n\r\nno'), '404 2'],
  manda_a_otra: [quien => quien.end('HTTP/1.1 302 X\r\nLocation: /entera\r\n\r\n'), '302 0'],
  gotea: [quien => gotear(quien.setNoDelay(), `${BIEN}\r\n${'x'.repeat(999)}`), 'tardo'],
  gotea_encabezados: [quien => gotear(quien.setNoDelay(), `${BIEN}X: ${'x'.repeat(999)}`), 'tardo'],
  callada: [() => {}, 'tardo'],
  sin_fin: [quien => quien.end(`${BIEN}\r\n${'x'.repeat(5000)}`), 'de_mas'],
  dice_mucho: [quien => quien.write(`${BIEN}Content-Length: 5000\r\n\r\n`), 'de_mas'],
  cortada: [quien => quien.end(`${BIEN}Content-Length: 10\r\n\r\nhola`), 'a_medias'],
  otra_cosa: [quien => quien.end('hola\r\n\r\n'), 'a_medias'],
};

const abiertos = new Set<Socket>();
const servidor = createServer(quien => {
  abiertos.add(quien.on('error', () => {}));
  quien.once('data', pedido => MODOS[String(pedido).split(/[ /]+/)[1]!]![0](quien));
});
after(() => {
  servidor.close();
  for (const uno of abiertos) uno.destroy();
});

const PIDE = `
import json, sys, time, urllib.request
from cimientos.descargas import SinRespuesta, traer
acaban = {}
for modo in sys.argv[2:]:
    empezo = time.monotonic()
    try:
        llego = traer(urllib.request.Request(sys.argv[1] + modo), 1.5, 1000)
        acaban[modo] = f"{llego.codigo} {len(llego.cuerpo)}"
    except SinRespuesta as falla:
        acaban[modo] = falla.causa
    if time.monotonic() - empezo > 5:
        acaban[modo] += ", y no acababa"
print(json.dumps(acaban))
`;

test('lo que se pide fuera llega entero o acaba a su hora, diciendo por qué', async () => {
  await new Promise<void>(listo => servidor.listen(0, '127.0.0.1', listo));
  const base = `http://127.0.0.1:${(servidor.address() as { port: number }).port}/`;
  const { salida } = await pythonAparte(['-c', PIDE, base, ...Object.keys(MODOS)]);
  assert.deepEqual(
    JSON.parse(salida),
    Object.fromEntries(Object.entries(MODOS).map(([modo, [, acaba]]) => [modo, acaba])),
  );
});

const PIDE_SEGURO = `
import sys, urllib.request
from cimientos.descargas import SinRespuesta, traer
try:
    print(traer(urllib.request.Request(sys.argv[1]), 5, 1000).codigo)
except SinRespuesta as falla:
    print(falla.causa)
`;
/** En lugar de los paquetes de verdad: el que no tiene qué dar es como si no estuviera. */
const SIN_ESTAR = (variable: string) => `
import os, ssl
if not os.environ.get("${variable}"):
    raise ImportError
`;
const PAQUETES = {
  'certifi.py': `${SIN_ESTAR('DE_CERTIFI')}
def where():
    return os.environ["DE_CERTIFI"]`,
  'truststore.py': `${SIN_ESTAR('DEL_SISTEMA')}
def SSLContext(protocolo):
    contexto = ssl.SSLContext(protocolo)
    contexto.load_verify_locations(os.environ["DEL_SISTEMA"])
    return contexto`,
};

test('un Python sin certificados usa los del sistema o los de su paquete; sin ellos, dice que es eso', async () => {
  const casa = carpetaPasajera();
  const en = (nombre: string) => join(casa, nombre);
  for (const [nombre, texto] of Object.entries(PAQUETES)) writeFileSync(en(nombre), texto);
  const [llave, suyo] = [en('llave.pem'), en('suyo.pem')];
  execFileSync('openssl', [
    'req',
    '-x509',
    '-newkey',
    'ec',
    '-pkeyopt',
    'ec_paramgen_curve:prime256v1',
    '-nodes',
    '-subj',
    '/CN=nube',
    '-addext',
    'subjectAltName=IP:127.0.0.1',
    '-keyout',
    llave,
    '-out',
    suyo,
  ]);
  const nube = createServerSeguro(
    { key: readFileSync(llave), cert: readFileSync(suyo) },
    (_, contesta) => contesta.end(),
  ).unref();
  await new Promise<void>(listo => nube.listen(0, '127.0.0.1', listo));
  const url = `https://127.0.0.1:${(nube.address() as { port: number }).port}/`;
  const sin = { SSL_CERT_FILE: en('nada'), SSL_CERT_DIR: en('nada') };
  const pedir = async (con: NodeJS.ProcessEnv) =>
    (
      await pythonAparte(['-c', PIDE_SEGURO, url], {
        entorno: { ...sin, PYTHONPATH: [join(RAIZ, 'plugin'), casa].join(delimiter), ...con },
      })
    ).salida.trim();
  assert.deepEqual(
    await Promise.all(
      [
        {},
        { DE_CERTIFI: suyo },
        { DEL_SISTEMA: suyo },
        // Los que no se dejan leer no detienen a los demás, ni dejan pasar a nadie.
        { DEL_SISTEMA: en('nada'), DE_CERTIFI: suyo },
        { DE_CERTIFI: en('nada') },
      ].map(pedir),
    ),
    ['certificado', '200', '200', '200', 'certificado'],
  );
  nube.closeAllConnections();
  nube.close();
});
