// Sirve los archivos de la página bajo una dirección que nunca sale de la compu, y no deja pasar
// ninguna otra petición.
import { readFileSync } from 'node:fs';
import { extname, join, normalize, sep } from 'node:path';
import type { Datos, Protocolo } from './protocolo.ts';

export const ORIGEN = 'https://varemo.invalid';

/** Lo que una página puede usar: sólo lo que se sirve junto con ella. */
const SOLO_LO_SUYO =
  "default-src 'none'; script-src 'self'; style-src 'self'; style-src-attr 'unsafe-inline'; img-src 'self' data:";

const TIPOS: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.json': 'application/json',
};

/** El archivo que toca a una dirección de la página, o null si apunta fuera de su carpeta. */
export function archivoDe(carpeta: string, direccion: string): string | null {
  if (!URL.canParse(direccion)) return null;
  const url = new URL(direccion);
  if (url.origin !== ORIGEN) return null;
  let camino: string;
  try {
    camino = decodeURIComponent(url.pathname);
  } catch {
    return null;
  }
  if (camino.includes('\0')) return null;
  const ruta = normalize(join(carpeta, camino));
  return ruta.startsWith(normalize(carpeta) + sep) ? ruta : null;
}

/** De una vez: son pocos y de la aplicación, y la página no sigue sin ellos. */
function leer(ruta: string): Buffer | null {
  try {
    return readFileSync(ruta);
  } catch {
    return null;
  }
}

export async function contestarPeticion(
  protocolo: Protocolo,
  sesion: string,
  pausada: Datos,
  carpeta: string | undefined,
): Promise<void> {
  const { requestId, request, resourceType } = pausada;
  const ruta = carpeta === undefined ? null : archivoDe(carpeta, request.url);
  const cuerpo = ruta && leer(ruta);
  if (cuerpo)
    await protocolo.pedir(
      'Fetch.fulfillRequest',
      {
        requestId,
        responseCode: 200,
        responseHeaders: [
          { name: 'Content-Type', value: TIPOS[extname(ruta)] ?? 'application/octet-stream' },
          { name: 'Cache-Control', value: 'no-store' },
          { name: 'Content-Security-Policy', value: SOLO_LO_SUYO },
        ],
        body: cuerpo,
      },
      sesion,
    );
  // Una respuesta sin contenido deja la página donde está: una liga nunca se la lleva a otro lado.
  else if (resourceType === 'Document')
    await protocolo.pedir('Fetch.fulfillRequest', { requestId, responseCode: 204 }, sesion);
  else
    await protocolo.pedir(
      'Fetch.failRequest',
      { requestId, errorReason: 'BlockedByClient' },
      sesion,
    );
}
