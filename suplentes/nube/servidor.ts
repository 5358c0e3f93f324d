// La nube suplente por dentro: HTTP de verdad, sólo para esta compu.
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { esRegistro } from '../../app/cimientos/nucleo/comun/formas.ts';
import { contestar, type Leido } from './atender.ts';
import { abrirDatos, type Datos, type Fundado } from './datos.ts';
import { conservarLoDeAntes } from './despacho/conservar.ts';
import { llevarAviso } from './distancia/avisos.ts';
import { fallar } from './fallas.ts';
import { fundar as fundarChico } from './fundar.ts';
import { atenderMicrosoft } from './microsoft.ts';
import { atenderOneDrive } from './onedrive.ts';
import { servirLaPagina } from './pagina_celular.ts';
import { esHuella, Rechazo, rechazar } from './pedido.ts';
import { atenderVersiones } from './soporte/versiones.ts';

const CUERPO_MAX = 32 * 1024 * 1024;

async function leerCuerpo(pedido: IncomingMessage): Promise<Record<string, unknown>> {
  const partes: Buffer[] = [];
  let medida = 0;
  for await (const parte of pedido) {
    medida += parte.length;
    if (medida > CUERPO_MAX) rechazar(413, 'Es demasiado grande.');
    partes.push(parte);
  }
  if (medida === 0) return {};
  try {
    const dicho = JSON.parse(Buffer.concat(partes).toString());
    if (esRegistro(dicho)) return dicho;
  } catch {}
  return rechazar(400, 'No se entendió lo que se mandó.');
}

async function leer(
  { datos, publicadas }: NubeAbierta,
  pedido: IncomingMessage,
  ahora: number,
): Promise<Leido> {
  const { pathname, searchParams } = new URL(pedido.url ?? '/', 'http://nube');
  const huella = pedido.headers['x-varemo-compu'];
  return {
    ruta: `${pedido.method} ${pathname}`,
    despacho: datos.despacho,
    almacen: datos.almacen,
    publicadas,
    acceso: /^Bearer (.+)$/.exec(pedido.headers.authorization ?? '')?.[1],
    compu: esHuella(huella) ? huella : null,
    parametros: searchParams,
    cuerpo: await leerCuerpo(pedido),
    envio: (pedido.headers['x-varemo-envio'] as string | undefined) ?? null,
    ahora,
  };
}

export interface NubeAbierta {
  direccion: string;
  /** La configuración que une una compu a esta nube. */
  config: string;
  datos: Datos;
  /** La falla que tiene ahora; `bien` es ninguna. */
  falla: string;
  /** La carpeta de esta compu que hace de OneDrive del despacho. */
  onedrive: string | null;
  /** Los avisos que llevó a los celulares, por el nombre de su buzón. */
  avisos: string[];
  /** La carpeta con las versiones de Varemo publicadas. */
  publicadas: string;
  cerrar(): Promise<void>;
}

interface Opciones {
  puerto?: number;
  falla?: string;
  onedrive?: string | null;
  /** Cómo es el despacho si todavía no hay uno en la carpeta. */
  fundar?: () => Fundado;
  /** La hora de la nube. */
  reloj?: () => number;
}

export async function abrirNube(
  carpeta: string,
  {
    puerto = 0,
    falla = 'bien',
    onedrive = null,
    fundar = fundarChico,
    reloj = Date.now,
  }: Opciones = {},
): Promise<NubeAbierta> {
  const datos = abrirDatos(carpeta, fundar);
  conservarLoDeAntes(datos.despacho);

  async function atender(pedido: IncomingMessage, respuesta: ServerResponse) {
    if (await fallar(nube.falla, pedido, respuesta)) return;
    if (await atenderMicrosoft(pedido, respuesta, nube.falla)) return;
    if (atenderOneDrive(nube.onedrive, pedido, respuesta)) return;
    if (atenderVersiones(nube.publicadas, pedido, respuesta)) return;
    if (await servirLaPagina(pedido, respuesta)) return;
    if (llevarAviso(nube.avisos, pedido, respuesta)) return;
    let codigo = 200;
    let cuerpo: object;
    try {
      cuerpo = contestar(await leer(nube, pedido, reloj()));
      if (pedido.method === 'POST') datos.guardar();
    } catch (error) {
      codigo = error instanceof Rechazo ? error.codigo : 500;
      cuerpo =
        error instanceof Rechazo && error.message
          ? { error: error.message, ...(error.razon && { razon: error.razon }) }
          : {};
    }
    const esArchivo = cuerpo instanceof Buffer;
    const dicho = cuerpo instanceof Buffer ? cuerpo : Buffer.from(JSON.stringify(cuerpo));
    if (nube.falla === 'alterada' && esArchivo) dicho.reverse();
    respuesta.writeHead(codigo, {
      'Content-Type': esArchivo ? 'application/octet-stream' : 'application/json',
    });
    if (nube.falla !== 'cortada' || pedido.method === 'HEAD') respuesta.end(dicho);
    else respuesta.write(dicho.subarray(0, -1), () => pedido.socket.destroy());
  }

  const servidor = createServer((pedido, respuesta) => void atender(pedido, respuesta));
  const escuchar = (en: number) =>
    new Promise<void>((bien, mal) => {
      servidor.once('error', mal);
      servidor.listen(en, '127.0.0.1', () => {
        servidor.off('error', mal);
        bien();
      });
    });
  // Sin puerto pedido vuelve al de la última vez: las compus ya unidas lo siguen encontrando.
  await escuchar(puerto || datos.puerto).catch(error => {
    if (puerto) throw error;
    return escuchar(0);
  });

  const direccion = `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`;
  datos.unir(direccion);
  const nube: NubeAbierta = {
    direccion,
    config: datos.config,
    datos,
    falla,
    onedrive,
    avisos: [],
    publicadas: join(carpeta, 'versiones'),
    cerrar() {
      const cerrado = new Promise<void>(listo => servidor.close(() => listo()));
      servidor.closeAllConnections();
      return cerrado;
    },
  };
  return nube;
}
