// Las versiones de Varemo que `npm run publicar` dejó en una carpeta: cuáles hay, y sus archivos para quien
// las baja. Ahí mismo, `versiones.json` dice lo que se decidió de ellas.
import { readdirSync, readFileSync, statSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import { leerJsonYa } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import type { VersionAnswer } from '../../../app/soporte/actualizar/comun/registros.ts';
import { comparar, version } from '../../../app/soporte/actualizar/comun/versiones.ts';
import { version as deEstaCopia, varemo } from '../../../package.json';
import { huellaDeSecreto } from '../datos.ts';
import type { Pedido } from '../pedido.ts';

/** Lo que dice `versiones.json`; todo se puede quitar. */
export interface Decidido extends Pick<VersionAnswer, 'minima' | 'notas'> {
  retiradas?: string[];
  /** Los despachos de esta nube reciben las de prueba. */
  pruebas?: boolean;
}

const listar = (carpeta: string) => {
  try {
    return readdirSync(carpeta);
  } catch {
    return [];
  }
};

/** La más nueva que se publicó en ese canal, para el sistema que sea. */
function ultimaDe(canal: 'latest' | 'pruebas', carpeta: string): string | undefined {
  const suyas = listar(carpeta)
    .filter(nombre => new RegExp(`^${canal}(?:-\\w+)?\\.yml$`).test(nombre))
    .map(nombre => /^version: *(\S+)/m.exec(readFileSync(join(carpeta, nombre), 'utf8'))?.[1])
    .map(version)
    .filter(una => una !== null);
  return suyas.sort((a, b) => comparar(a, b) ?? 0).at(-1);
}

type SinPersona = Omit<Pedido, 'persona'>;

export function versiones({ despacho, acceso, publicadas }: SinPersona): VersionAnswer {
  const { pruebas, ...decidido } = (leerJsonYa(join(publicadas, 'versiones.json')) ??
    {}) as Decidido;
  const suyo = despacho.accesos[huellaDeSecreto(acceso ?? '')];
  const dePrueba = ultimaDe('pruebas', publicadas);
  return {
    minima: '0.0.1',
    ultima: ultimaDe('latest', publicadas) ?? deEstaCopia,
    descarga: varemo.descarga,
    ...decidido,
    ...(dePrueba && { pruebas: { ultima: dePrueba } }),
    // Sólo a quien es de un despacho.
    ...(pruebas && suyo && !suyo.quitado && { canal: 'pruebas' }),
  };
}

/** Contesta si el pedido era de uno de sus archivos. */
export function atenderVersiones(
  carpeta: string,
  pedido: IncomingMessage,
  respuesta: ServerResponse,
): boolean {
  const [, nombre] = /^\/versiones\/([\w.-]+)$/.exec(pedido.url ?? '') ?? [];
  if (!nombre) return false;
  const ruta = join(carpeta, nombre);
  if (!statSync(ruta, { throwIfNoEntry: false })?.isFile()) {
    respuesta.writeHead(404).end();
    return true;
  }
  const dicho = readFileSync(ruta);
  const [, de, a] = /^bytes=(\d+)-(\d+)$/.exec(pedido.headers.range ?? '') ?? [];
  if (de === undefined) respuesta.writeHead(200).end(dicho);
  else if (Number(de) >= dicho.length) respuesta.writeHead(416).end();
  else respuesta.writeHead(206).end(dicho.subarray(Number(de), Number(a) + 1));
  return true;
}
