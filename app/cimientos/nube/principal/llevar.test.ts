import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { generateKeyPairSync, sign } from 'node:crypto';
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { createServer as createServerSeguro } from 'node:https';
import { type AddressInfo, connect, type Server } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { after, test } from 'node:test';
import * as tls from 'node:tls';
import { fileURLToPath } from 'node:url';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import { conJson, pedir } from './pedir.ts';
import { proxyPara } from './proxy.ts';
import { alcanza } from './red.ts';

const NUBE = 'https://nube.prueba';
const config = { url: NUBE, licencia: 'varemo_acceso.llave', compu: null };

if (process.env.VAREMO_PRUEBA_PROXY) {
  // La compu que sale por el proxy.
  const dicho = [
    await conJson(config, '/v1/eco', { hola: 'ñ' }),
    await alcanza(`${NUBE}/salud`),
    await pedir(config, '/calla', {}, undefined, 100),
    await pedir(config, '/a-medias', {}, undefined, 800),
  ];
  console.log(JSON.stringify(dicho));
  process.exit();
}

const carpeta = carpetaPasajera();
const abiertos: Server[] = [];
after(() => {
  for (const servidor of abiertos) servidor.close();
});

async function escuchar(servidor: Server): Promise<number> {
  abiertos.push(servidor.listen(0, '127.0.0.1'));
  await once(servidor, 'listening');
  return (servidor.address() as AddressInfo).port;
}

/** Una llave nueva y el certificado que ella misma se firma con ese nombre. */
function certificar(nombre: string): { key: string; cert: string } {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  const der = (tipo: number, ...partes: (Buffer | string)[]) => {
    const dentro = Buffer.concat(partes.map(parte => Buffer.from(parte as string)));
    const largo = dentro.length < 128 ? [] : [0x82, dentro.length >> 8];
    return Buffer.from([tipo, ...largo, dentro.length & 255, ...dentro]);
  };
  const serie = (...partes: Buffer[]) => der(0x30, ...partes);
  const clase = (hex: string) => der(6, Buffer.from(hex, 'hex'));
  const ecdsaConSha256 = serie(clase('2a8648ce3d040302'));
  const quien = serie(der(0x31, serie(clase('550403'), der(0x0c, nombre))));
  const vale = serie(der(0x17, '200101000000Z'), der(0x17, '491231000000Z'));
  const llave = publicKey.export({ type: 'spki', format: 'der' });
  const datos = serie(der(2, '\x01'), ecdsaConSha256, quien, vale, quien, llave);
  const firma = der(3, '\0', sign('sha256', datos, privateKey));
  const cert = serie(datos, ecdsaConSha256, firma).toString('base64');
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }) as string,
    cert: `-----BEGIN CERTIFICATE-----\n${cert}\n-----END CERTIFICATE-----\n`,
  };
}

test('la nube se alcanza por el proxy de la compu, que no ve lo que se le dice', async () => {
  const llaves = certificar('nube.prueba');
  const certificado = join(carpeta, 'nube.pem');
  writeFileSync(certificado, llaves.cert);

  const pedidos: string[] = [];
  const nube = createServerSeguro(llaves, async (pedido, respuesta) => {
    const { method, url, headers } = pedido;
    pedidos.push(`${method} ${url} ${headers.authorization}`);
    if (url === '/calla') return;
    if (url === '/a-medias') respuesta.writeHead(201).write('{"a":');
    else respuesta.end(await text(pedido));
  });
  const puerto = await escuchar(nube);

  const visto: string[] = [];
  const proxy = createServer().on('connect', (pedido, cliente) => {
    visto.push(`${pedido.url} ${pedido.headers['proxy-authorization']}`);
    const destino = connect(puerto, '127.0.0.1', () => cliente.write('HTTP/1.1 200 OK\r\n\r\n'));
    cliente
      .on('data', parte => visto.push(String(parte)))
      .pipe(destino)
      .pipe(cliente);
    for (const lado of [cliente, destino]) lado.on('error', () => {});
    cliente.on('close', () => destino.destroy());
  });
  const entorno = {
    ...process.env,
    VAREMO_PRUEBA_PROXY: '1',
    HTTPS_PROXY: `http://ana:cl%40ve@127.0.0.1:${await escuchar(proxy)}`,
    NO_PROXY: 'otra.prueba',
  };
  async function salir(mas: NodeJS.ProcessEnv) {
    const hijo = spawn(process.execPath, [fileURLToPath(import.meta.url)], {
      env: { ...entorno, ...mas },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    return JSON.parse(await text(hijo.stdout!));
  }

  const salio = await salir({ NODE_EXTRA_CA_CERTS: certificado });
  // La hora de la nube viene en lo que contesta.
  for (const n of [0, 3]) assert.ok(Math.abs(salio[n].hora - Date.now()) < 60_000);
  for (const uno of salio) delete uno.hora;
  assert.deepEqual(salio, [
    { codigo: 200, datos: { hola: 'ñ' } },
    true,
    { codigo: 0, error: 'la nube tardó demasiado en contestar', tardo: true },
    { codigo: 201, datos: null },
  ]);
  assert.deepEqual(pedidos.slice(0, 2), [
    'POST /v1/eco Bearer varemo_acceso',
    'HEAD /salud undefined',
  ]);
  assert.equal(visto[0], `nube.prueba:443 Basic ${btoa('ana:cl@ve')}`);
  assert.doesNotMatch(visto.join(), /varemo_acceso|hola/);

  // Un proxy que se hace pasar por la nube no recibe nada.
  pedidos.length = 0;
  // Tampoco en la compu donde alguien apagó la revisión para otro programa.
  const [engano, llega] = await salir({ NODE_TLS_REJECT_UNAUTHORIZED: '0' });
  assert.deepEqual([engano.codigo, llega, pedidos], [0, false, []]);
  // El certificado de un antivirus lo conoce el sistema; un Node de antes no se lo sabe preguntar.
  const [conocida] = await salir({ SSL_CERT_FILE: certificado });
  assert.equal(conocida.codigo, 'setDefaultCACertificates' in tls ? 200 : 0);
});

test('el proxy es el del entorno o el del sistema, menos para quien se diga', async () => {
  const mac = (puesto: 0 | 1) => `<dictionary> {
  ExceptionsList : <array> {
    0 : *.local
    1 : directo.mx
  }
  HTTPSEnable : ${puesto}
  HTTPSPort : 8080
  HTTPSProxy : proxy.mac
}`;
  const windows = (puesto: 0 | 1, cual: string) => `\r
HKEY_CURRENT_USER\\Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings\r
    ProxyEnable    REG_DWORD    0x${puesto}\r
    ProxyServer    REG_SZ    ${cual}\r
    ProxyOverride    REG_SZ    *.directo.mx;<local>\r
`;
  const para = async (plataforma: string, salida: string, servidor = 'nube.mx', entorno = {}) => {
    const correr = async () => ({ codigo: 0, salida });
    return (await proxyPara(servidor, { plataforma, entorno, correr }))?.host;
  };
  assert.equal(await para('darwin', mac(1)), 'proxy.mac:8080');
  assert.equal(await para('darwin', mac(1), 'directo.mx'), undefined);
  assert.equal(await para('darwin', mac(0)), undefined);
  assert.equal(await para('win32', windows(1, 'uno:81')), 'uno:81');
  assert.equal(await para('win32', windows(1, 'http=uno:81;https=dos:82')), 'dos:82');
  assert.equal(await para('win32', windows(1, 'http=uno:81')), undefined);
  assert.equal(await para('win32', windows(1, 'uno:81'), 'la.directo.mx'), undefined);
  assert.equal(await para('win32', windows(0, 'uno:81')), undefined);
  const entorno = { https_proxy: 'suyo:83', NO_PROXY: 'otra.mx, .directo.mx' };
  assert.equal(await para('darwin', mac(1), 'nube.mx', entorno), 'suyo:83');
  assert.equal(await para('darwin', mac(1), 'directo.mx', entorno), undefined);
  assert.equal(await para('linux', ''), undefined);
});
