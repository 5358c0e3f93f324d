// El OneDrive de un despacho, en chico: las carpetas y las ligas de una carpeta de esta compu. Cada liga abre
// su archivo en el navegador, como la de verdad.
import { createReadStream, readdirSync, statSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { basename, dirname, join } from 'node:path';

const DISCO = 'disco-del-despacho';
const idDe = (ruta: string) => Buffer.from(ruta).toString('base64url');

/** Lo que hay en esa ruta; null si no está o se sale de la carpeta. */
function lugar(casa: string, ruta: string): string | null {
  if (ruta.split('/').some(parte => parte === '..')) return null;
  const suyo = join(casa, ruta);
  return statSync(suyo, { throwIfNoEntry: false }) ? suyo : null;
}

/** Contesta si el pedido era para él. `casa` es la carpeta que hace de OneDrive. */
export function atenderOneDrive(
  casa: string | null,
  pedido: IncomingMessage,
  respuesta: ServerResponse,
): boolean {
  const { pathname, host } = new URL(pedido.url ?? '/', `http://${pedido.headers.host}`);
  const [, de, resto] = /^\/(onedrive|microsoft\/v1\.0)\/(.*)$/.exec(pathname) ?? [];
  if (!de) return false;
  const contestar = (codigo: number, dicho: object) => {
    respuesta.writeHead(codigo, { 'Content-Type': 'application/json' }).end(JSON.stringify(dicho));
    return true;
  };
  const noEsta = () => contestar(404, { error: { code: 'itemNotFound' } });
  if (!casa) return noEsta();
  if (de === 'onedrive') {
    const suyo = lugar(casa, decodeURIComponent(resto!));
    if (!suyo || !statSync(suyo).isFile()) return noEsta();
    respuesta.writeHead(200, { 'Content-Type': 'application/octet-stream' });
    createReadStream(suyo).pipe(respuesta);
    return true;
  }
  if (!pedido.headers.authorization?.startsWith('Bearer '))
    return contestar(401, { error: { code: 'InvalidAuthenticationToken' } });

  const item = (ruta: string) => ({
    id: idDe(ruta),
    name: basename(ruta),
    webUrl: `http://${host}/onedrive/${ruta.split('/').map(encodeURIComponent).join('/')}`,
    parentReference: { driveId: DISCO, id: idDe(dirname(ruta)) },
  });
  const [, desdeArriba] = /^me\/drive\/root:\/(.+)$/.exec(resto!) ?? [];
  if (desdeArriba) {
    const ruta = decodeURIComponent(desdeArriba);
    return lugar(casa, ruta) ? contestar(200, item(ruta)) : noEsta();
  }
  const [, id, dentro] =
    new RegExp(`^drives/${DISCO}/items/([\\w-]+):/(.+):/children$`).exec(resto!) ?? [];
  if (!id) return noEsta();
  const ruta = `${Buffer.from(id, 'base64url')}/${decodeURIComponent(dentro!)}`;
  const suya = lugar(casa, ruta);
  return suya
    ? contestar(200, { value: readdirSync(suya).map(nombre => item(`${ruta}/${nombre}`)) })
    : noEsta();
}
