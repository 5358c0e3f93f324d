// Aplicaciones chiquitas que se publican, se instalan y se abren de verdad.
import { spawn } from 'node:child_process';
import { generateKeyPairSync } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { after } from 'node:test';
import { atenderVersiones } from '../../../../../suplentes/nube/soporte/versiones.ts';
import { ARRANQUE } from './copia.ts';
import { publicar as publicarUna } from './publicar.ts';

export const { privateKey: LLAVE, publicKey: PUBLICA } = generateKeyPairSync('ed25519');

/**
 * Dice su versión si está entera y sigue abierta después de que acabó quien la abrió; con `falla`, hace eso en vez
 * de abrir.
 */
const programa = (falla: string) => `
import { readFileSync } from 'node:fs';
const leer = archivo => readFileSync(new URL('../../' + archivo, import.meta.url), 'utf8');
const { version } = JSON.parse(leer('package.json'));
if (leer('plugin/dato.txt') !== 'de la ' + version) throw new Error('no está entera');
${falla}
const decir = () => console.log(version);
if (process.connected) process.once('disconnect', () => setTimeout(decir, 100));
else decir();
process.send?.('abrió');
`;

export function aplicacion(version: string, falla = ''): Map<string, Buffer> {
  const archivos = {
    'package.json': JSON.stringify({ version, type: 'module' }),
    'plugin/dato.txt': `de la ${version}`,
    'dist/programas/main.js': programa(falla),
  };
  return new Map(Object.entries(archivos).map(([ruta, dicho]) => [ruta, Buffer.from(dicho)]));
}

export const publicar = (carpeta: string, version: string, falla?: string) =>
  publicarUna({ version, archivos: aplicacion(version, falla), llave: LLAVE, carpeta });

/** Lo que dice la copia al abrirla: la versión que abrió. */
export async function abrir(copia: string, entorno: NodeJS.ProcessEnv = {}): Promise<string> {
  const hijo = spawn(process.execPath, [join(copia, ARRANQUE)], {
    env: { ...process.env, ...entorno },
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  return (await text(hijo.stdout)).trim();
}

/** Donde se publican; `antes` contesta en su lugar lo que quiera. */
export async function servir(carpeta: string, antes?: RequestListener): Promise<string> {
  const servidor = createServer((pedido, respuesta) => {
    antes?.(pedido, respuesta);
    if (!respuesta.headersSent && !respuesta.destroyed)
      atenderVersiones(carpeta, pedido, respuesta);
  });
  servidor.listen(0, '127.0.0.1');
  await once(servidor, 'listening');
  after(() => {
    servidor.closeAllConnections();
    servidor.close();
  });
  return `http://127.0.0.1:${(servidor.address() as AddressInfo).port}/versiones`;
}
