// La página que se abre en un celular. La sirve la nube del despacho, y sólo le habla a ella.
import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import { ARMADO } from '../../app/cimientos/nucleo/principal/lugares.ts';

const AQUI = '/celular';
const TIPOS: Readonly<Record<string, string>> = {
  html: 'text/html; charset=utf-8',
  js: 'text/javascript; charset=utf-8',
  css: 'text/css; charset=utf-8',
  webmanifest: 'application/manifest+json',
  svg: 'image/svg+xml',
  png: 'image/png',
};

const SOLO_LO_SUYO = [
  "default-src 'none'; script-src 'self'; style-src 'self'; img-src 'self' data: blob:",
  "connect-src 'self'; manifest-src 'self'; worker-src 'self'",
  "base-uri 'none'; form-action 'none'; frame-ancestors 'none'",
].join('; ');

/** Contesta si era suya. */
export async function servirLaPagina(
  { headers, method, url }: IncomingMessage,
  respuesta: ServerResponse,
): Promise<boolean> {
  const { pathname } = new URL(url ?? '/', 'http://nube');
  if (method !== 'GET' || !(pathname === AQUI || pathname.startsWith(`${AQUI}/`))) return false;
  if (pathname === AQUI) {
    // Lo que va después de «#» lo conserva quien la abre.
    const [, puerto] = /^127\.0\.0\.1(:\d+)$/.exec(headers.host ?? '') ?? [];
    // El bloqueo de un celular sólo le sirve a una página con nombre, y en una compu de desarrollo éste es el suyo.
    const casa = puerto ? `http://localhost${puerto}` : '';
    respuesta.writeHead(308, { Location: `${casa}${AQUI}/` }).end();
    return true;
  }
  const nombre = pathname.slice(AQUI.length + 1) || 'index.html';
  const [, extension = ''] = /^[\w-]+\.(\w+)$/.exec(nombre) ?? [];
  const tipo = Object.hasOwn(TIPOS, extension) ? TIPOS[extension] : null;
  const dicho = tipo && (await readFile(join(ARMADO, 'celular', nombre)).catch(() => null));
  if (!tipo || !dicho) {
    respuesta.writeHead(404).end();
    return true;
  }
  respuesta.writeHead(200, {
    'Content-Type': tipo,
    'Cache-Control': 'no-cache',
    'Content-Security-Policy': SOLO_LO_SUYO,
    'X-Content-Type-Options': 'nosniff',
    'Referrer-Policy': 'no-referrer',
    'Cross-Origin-Opener-Policy': 'same-origin',
  });
  respuesta.end(dicho);
  return true;
}
