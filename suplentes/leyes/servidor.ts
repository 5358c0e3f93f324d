// Las páginas oficiales que lee la biblioteca de leyes, en chico y sólo para esta compu.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { createServer as createSeguro } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { SITIOS, type Sitio } from './paginas.ts';

export const FALLAS = {
  bien: 'contesta como debe',
  lenta: 'empieza a contestar y se queda callada',
  gotea: 'manda una letra cada tanto',
  incompleta: 'a su lista le falta la mitad',
  cortada: 'manda la mitad de cada documento',
  cambiada: 'su página ya tiene otra forma',
  negada: 'no deja leer nada',
  desviada: 'manda a otra dirección',
  atrasada: 'su lista ya dice la reforma y su documento, guardado otra vez, todavía no la trae',
  otra: 'en el lugar de cada ley manda la del IVA',
  escaneada: 'sus documentos en PDF son imágenes, sin texto',
  'en letras': 'dice las fechas con letras',
  'con hoy': 'cada renglón trae también la fecha de hoy',
} as const;
export type Falla = keyof typeof FALLAS;

export interface Paginas {
  direccion: string;
  /** Lo que le dice a la biblioteca dónde están. */
  entorno: Record<string, string>;
  fallas: Partial<Record<Sitio, Falla>>;
  reformada: boolean;
  /** Lo que se les pidió. */
  pedidas: string[];
  /** No detiene a quien ya quiere acabar. */
  soltar(): void;
  cerrar(): Promise<void>;
}

/** Un certificado que nadie respalda, hecho para esta vez. */
function certificado() {
  const carpeta = mkdtempSync(join(tmpdir(), 'v-cert-'));
  const [key, cert] = [join(carpeta, 'k'), join(carpeta, 'c')];
  const nuevo = ['req', '-x509', '-newkey', 'rsa:2048', '-nodes', '-subj', '/CN=127.0.0.1'];
  try {
    execFileSync('openssl', [...nuevo, '-keyout', key, '-out', cert], { stdio: 'ignore' });
    return { key: readFileSync(key), cert: readFileSync(cert) };
  } finally {
    rmSync(carpeta, { recursive: true });
  }
}

export async function abrirPaginas({
  puerto = 0,
  sinRespaldo = false,
  hoy = () => new Date(),
} = {}): Promise<Paginas> {
  function atender(pedido: IncomingMessage, respuesta: ServerResponse) {
    const [, sitio, ruta = ''] = /^\/(\w+)\/(.*)$/.exec(decodeURI(pedido.url ?? '')) ?? [];
    paginas.pedidas.push(`${sitio}/${ruta}`);
    const suyo = sitio && Object.hasOwn(SITIOS, sitio) ? (sitio as Sitio) : null;
    const falla = (suyo && paginas.fallas[suyo]) ?? 'bien';
    const dicho =
      suyo &&
      SITIOS[suyo](ruta, {
        reformada: paginas.reformada,
        hoy: hoy(),
        falla,
      });
    if (falla === 'negada') return respuesta.writeHead(403).end();
    if (falla === 'desviada')
      return respuesta
        .writeHead(302, { Location: `http://localhost:${pedido.socket.localPort}${pedido.url}` })
        .end();
    if (!dicho) return respuesta.writeHead(404).end();
    const esLista = /html|json/.test(dicho.tipo);
    const cuerpo =
      falla === 'incompleta' && esLista
        ? Buffer.from(dicho.cuerpo.slice(0, dicho.cuerpo.length / 2))
        : falla === 'cambiada' && esLista
          ? Buffer.from(`<h1>Estrenamos página</h1>${'<a href=x>'.repeat(100_000)}`)
          : Buffer.from(dicho.cuerpo);
    respuesta.writeHead(200, {
      'Content-Type': dicho.tipo,
      'Content-Length': cuerpo.length,
      ...(dicho.cambio && { 'Last-Modified': dicho.cambio }),
    });
    if (falla === 'lenta') return respuesta.write(cuerpo.subarray(0, 10));
    if (falla === 'gotea') {
      let van = 0;
      const reloj = setInterval(() => respuesta.write(cuerpo.subarray(van, ++van)), 300);
      return respuesta.on('close', () => clearInterval(reloj));
    }
    if (falla === 'cortada' && !esLista)
      return respuesta.write(cuerpo.subarray(0, cuerpo.length / 2), () => pedido.socket.destroy());
    return respuesta.end(cuerpo);
  }

  const servidor = sinRespaldo ? createSeguro(certificado(), atender) : createServer(atender);
  await new Promise<void>((bien, mal) => {
    servidor.once('error', mal).listen(puerto, '127.0.0.1', bien);
  });
  const { port } = servidor.address() as AddressInfo;
  const direccion = `http${sinRespaldo ? 's' : ''}://127.0.0.1:${port}`;
  const paginas: Paginas = {
    direccion,
    entorno: Object.fromEntries(
      Object.keys(SITIOS).map(sitio => [
        `VAREMO_SITIO_${sitio.toUpperCase()}`,
        `${direccion}/${sitio}/`,
      ]),
    ),
    fallas: {},
    reformada: false,
    pedidas: [],
    soltar: () => void servidor.unref(),
    cerrar() {
      const cerrado = new Promise<void>(listo => servidor.close(() => listo()));
      servidor.closeAllConnections();
      return cerrado;
    },
  };
  return paginas;
}
