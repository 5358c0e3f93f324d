// La nube suplente por dentro: HTTP de verdad, sólo para esta compu.
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { abrirDatos, type Datos, huellaDeAcceso, type Persona } from './datos.ts';
import { fallar } from './fallas.ts';
import { atenderMicrosoft } from './microsoft.ts';
import { atenderOneDrive } from './onedrive.ts';
import { ABIERTAS, Rechazo, RUTAS, rechazar } from './rutas.ts';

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
    return JSON.parse(Buffer.concat(partes).toString()) ?? {};
  } catch {
    return rechazar(400, 'No se entendió lo que se mandó.');
  }
}

/** De quién es el acceso con el que se pide, y su compu queda anotada. */
function reconocer({ despacho }: Datos, pedido: IncomingMessage, compu: string | null): Persona {
  const acceso = /^Bearer (.+)$/.exec(pedido.headers.authorization ?? '')?.[1];
  const suya = acceso && huellaDeAcceso(acceso);
  const persona = despacho.personas.find(p => p.acceso === suya);
  if (!persona) return rechazar(401, 'No se reconoce ese acceso.');
  if (persona.baja) return rechazar(401, `Se quitó tu acceso el ${persona.baja}.`);
  if (compu) {
    const conocida = despacho.compus[compu];
    if (conocida?.quitada)
      return rechazar(401, `Se quitó el acceso de esta compu el ${conocida.quitada}.`);
    despacho.compus[compu] = { ...conocida, de: persona.id, vista: new Date().toISOString() };
  }
  return persona;
}

async function contestar(datos: Datos, pedido: IncomingMessage): Promise<object> {
  const { pathname, searchParams } = new URL(pedido.url ?? '/', 'http://nube');
  const ruta = `${pedido.method} ${pathname}`;
  const huella = pedido.headers['x-varemo-compu'];
  const compu = typeof huella === 'string' && /^[0-9a-f]{32}$/.test(huella) ? huella : null;
  const comun = {
    despacho: datos.despacho,
    compu,
    parametros: searchParams,
    cuerpo: await leerCuerpo(pedido),
    envio: (pedido.headers['x-varemo-envio'] as string | undefined) ?? null,
  };
  const abierta = Object.hasOwn(ABIERTAS, ruta) ? ABIERTAS[ruta] : null;
  if (abierta) return abierta(comun);
  const persona = reconocer(datos, pedido, compu);
  const suya = Object.hasOwn(RUTAS, ruta) ? RUTAS[ruta] : null;
  return suya ? suya({ ...comun, persona }) : rechazar(404, '');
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
  cerrar(): Promise<void>;
}

export async function abrirNube(
  carpeta: string,
  {
    puerto = 0,
    falla = 'bien',
    onedrive = null,
  }: { puerto?: number; falla?: string; onedrive?: string | null } = {},
): Promise<NubeAbierta> {
  const datos = abrirDatos(carpeta);

  async function atender(pedido: IncomingMessage, respuesta: ServerResponse) {
    if (await fallar(nube.falla, pedido, respuesta)) return;
    if (await atenderMicrosoft(pedido, respuesta, nube.falla)) return;
    if (atenderOneDrive(nube.onedrive, pedido, respuesta)) return;
    let codigo = 200;
    let cuerpo: object;
    try {
      cuerpo = await contestar(datos, pedido);
      if (pedido.method === 'POST') datos.guardar();
    } catch (error) {
      codigo = error instanceof Rechazo ? error.codigo : 500;
      cuerpo = error instanceof Rechazo && error.message ? { error: error.message } : {};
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
    cerrar() {
      const cerrado = new Promise<void>(listo => servidor.close(() => listo()));
      servidor.closeAllConnections();
      return cerrado;
    },
  };
  return nube;
}
