// Los avisos que llegan a un celular: sólo dicen que hay algo nuevo. Van vacíos, así que quien los lleva (el fabricante de
// su navegador) no tiene nada que leer; qué es se sabe hasta que la persona abre la página.
import {
  createPrivateKey,
  createPublicKey,
  generateKeyPairSync,
  type JsonWebKey,
  sign,
  verify,
} from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { CORREO } from '../../../app/cimientos/texto/comun/soporte.ts';
import type { Despacho } from '../datos.ts';
import { DIA, type Pedido, rechazar } from '../pedido.ts';

/** Quien hace cada navegador, y esta misma nube, que en una compu de desarrollo hace de todos ellos. */
const LOS_LLEVAN =
  /^https:\/\/(?:fcm\.googleapis\.com|[\w.-]+\.push\.apple\.com|[\w.-]+\.push\.services\.mozilla\.com|[\w.-]+\.notify\.windows\.com)\//;
const AQUI = '/avisos/';
const DE_AQUI = /^http:\/\/127\.0\.0\.1:\d+\/avisos\/[\w-]+$/;
/** Lo que se guarda uno si el celular está apagado: después ya no es nuevo. */
const SEGUNDOS = (2 * DIA) / 1000;

const enTexto = (dicho: object) => Buffer.from(JSON.stringify(dicho)).toString('base64url');

function llaveDe(despacho: Despacho): JsonWebKey {
  despacho.llaveDeAvisos ??= generateKeyPairSync('ec', {
    namedCurve: 'prime256v1',
  }).privateKey.export({ format: 'jwk' }) as JsonWebKey;
  return despacho.llaveDeAvisos;
}

/** Como la pide un navegador: el punto de la curva, sin comprimir. */
function publica({ x = '', y = '' }: JsonWebKey): string {
  const punto = [Buffer.of(4), Buffer.from(x, 'base64url'), Buffer.from(y, 'base64url')];
  return Buffer.concat(punto).toString('base64url');
}

function elSuyo({ celular, despacho }: Pedido) {
  return despacho.celulares?.[celular ?? ''] ?? rechazar(403, 'Eso se hace desde un celular.');
}

export function comoEstan(pedido: Pedido) {
  const { avisos } = elSuyo(pedido);
  return { llave: publica(llaveDe(pedido.despacho)), prendidos: avisos !== undefined };
}

export function cambiar(pedido: Pedido) {
  const suyo = elSuyo(pedido);
  const { direccion } = pedido.cuerpo;
  if (direccion === null) {
    delete suyo.avisos;
    return { ok: true };
  }
  // De aquí sale una petición: sólo a quien lleva avisos.
  if (typeof direccion !== 'string' || !(LOS_LLEVAN.test(direccion) || DE_AQUI.test(direccion)))
    return rechazar(400, 'No se reconoce quién lleva los avisos de ese celular.');
  suyo.avisos = direccion;
  return { ok: true };
}

function presentacion(llave: JsonWebKey, direccion: string, ahora: number): string {
  const para = { aud: new URL(direccion).origin, exp: Math.floor((ahora + DIA / 2) / 1000) };
  const dicho = `${enTexto({ typ: 'JWT', alg: 'ES256' })}.${enTexto({ ...para, sub: `mailto:${CORREO}` })}`;
  const key = createPrivateKey({ key: llave as never, format: 'jwk' });
  const firma = sign('sha256', Buffer.from(dicho), { key, dsaEncoding: 'ieee-p1363' });
  return `vapid t=${dicho}.${firma.toString('base64url')}, k=${publica(llave)}`;
}

/** A los celulares de esa persona que los tienen prendidos. Nadie lo espera: uno que no llega no detiene nada. */
export function avisarle({ ahora, despacho }: Pick<Pedido, 'ahora' | 'despacho'>, quien: string) {
  for (const suyo of Object.values(despacho.celulares ?? {})) {
    const { avisos, de, quitado } = suyo;
    if (de !== quien || quitado || !avisos) continue;
    const headers = {
      Authorization: presentacion(llaveDe(despacho), avisos, ahora),
      TTL: String(SEGUNDOS),
      Topic: 'varemo',
    };
    void fetch(avisos, { method: 'POST', headers, signal: AbortSignal.timeout(10_000) })
      .then(({ status }) => {
        // Su dueño los apagó en el celular, o ya no es el mismo navegador.
        if ((status === 404 || status === 410) && suyo.avisos === avisos) delete suyo.avisos;
      })
      .catch(() => {});
  }
}

/** Lo que haría quien lleva los avisos: comprobar quién lo manda, y guardarlo hasta que el celular lo recoja. */
export function llevarAviso(
  llevados: string[],
  { headers, method, url = '' }: IncomingMessage,
  respuesta: ServerResponse,
): boolean {
  if (method !== 'POST' || !url.startsWith(AQUI)) return false;
  const [, dicho = '', firma = '', llave = ''] =
    /^vapid t=([\w-]+\.[\w-]+)\.([\w-]+), k=([\w-]+)$/.exec(headers.authorization ?? '') ?? [];
  const punto = Buffer.from(llave, 'base64url');
  const [x, y] = [punto.subarray(1, 33), punto.subarray(33)].map(una => una.toString('base64url'));
  const deQuien = { kty: 'EC', crv: 'P-256', x, y };
  let buena = false;
  try {
    const key = createPublicKey({ key: deQuien as never, format: 'jwk' });
    const como = { key, dsaEncoding: 'ieee-p1363' } as const;
    buena = verify('sha256', Buffer.from(dicho), como, Buffer.from(firma, 'base64url'));
  } catch {}
  if (buena) llevados.push(url.slice(AQUI.length));
  respuesta.writeHead(buena ? 201 : 403).end();
  return true;
}
