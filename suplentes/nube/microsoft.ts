// La página en la que Microsoft pide un código, en chico: a los pocos segundos, la persona ya entró.
import type { IncomingMessage, ServerResponse } from 'node:http';

const ENTRA_EN = 8000;
const dados = new Map<string, number>();

/** Contesta si el pedido era para ella. */
export async function atenderMicrosoft(
  pedido: IncomingMessage,
  respuesta: ServerResponse,
  falla: string,
): Promise<boolean> {
  const [, que] =
    /^\/microsoft\/[\w-]+\/oauth2\/v2\.0\/(devicecode|token)$/.exec(pedido.url ?? '') ?? [];
  if (!que) return false;
  const partes: Buffer[] = [];
  for await (const parte of pedido) partes.push(parte);
  const campos = new URLSearchParams(Buffer.concat(partes).toString());
  const contestar = (codigo: number, dicho: object) => {
    respuesta.writeHead(codigo, { 'Content-Type': 'application/json' }).end(JSON.stringify(dicho));
    return true;
  };
  if (que === 'devicecode') {
    const device_code = `d${dados.size + 1}`;
    dados.set(device_code, Date.now());
    return contestar(200, {
      device_code,
      user_code: `VRM${String(dados.size).padStart(6, '0')}`,
      verification_uri: 'https://microsoft.com/devicelogin',
      expires_in: 900,
      interval: 1,
    });
  }
  if (falla === 'sin-publicos') return contestar(401, { error: 'invalid_client' });
  if (campos.get('grant_type') === 'refresh_token')
    return falla === 'codigo-vencido'
      ? contestar(400, { error: 'invalid_grant' })
      : contestar(200, { token_type: 'Bearer', access_token: 'de-un-rato' });
  const desde = dados.get(campos.get('device_code') ?? '');
  if (desde === undefined || falla === 'codigo-vencido')
    return contestar(400, { error: 'expired_token' });
  if (Date.now() - desde < ENTRA_EN) return contestar(400, { error: 'authorization_pending' });
  return contestar(200, { token_type: 'Bearer', refresh_token: 'de-prueba', access_token: 'x' });
}
