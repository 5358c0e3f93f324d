// Los mensajes que la persona escribe mientras el asistente trabaja. Cada uno es un archivo que el
// asistente recoge al acabar su paso, o que la persona quita. Los dos lo toman de un solo golpe en
// el disco: gana el primero, y el otro se entera porque ya no está.
import { existsSync, mkdirSync, renameSync, rmSync, unlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { recortar } from '../../../../cimientos/texto/comun/base.ts';
import { idValido } from '../../comun/espera.ts';
import { type Contenido, textoDe } from '../../comun/mensajes.ts';

export const TOPE_TEXTO = 20_000;
/** Las letras que caben, ya escritas en JSON, en lo que el asistente recibe al acabar un paso. */
const CABE = 9500;
const TOPE_ADJUNTOS = 10;

/** Un mensaje en espera, como lo lee el plugin. */
export interface WaitingMessage {
  id: string;
  t: string;
  texto: string;
  /** Llevaba fotos; aquí no van. */
  fotos: boolean;
  /** Espera a que acabe el turno. */
  alFinal?: true;
  visible?: string;
  adjuntos?: string[];
}

export interface MensajeEnEspera {
  id: string;
  contenido: Contenido;
  /** Espera a que acabe el turno, aunque quepa en un paso. */
  alFinal?: boolean;
  /** Lo que dice, sin lo de sus archivos. */
  texto?: string;
  visible?: string | undefined;
  /** Lo que va bajo su burbuja. */
  nota?: string | undefined;
  /** Rutas de los archivos que van con él. */
  adjuntos?: readonly string[] | undefined;
}

/** Lleva fotos. */
const conFotos = (contenido: Contenido): boolean =>
  typeof contenido !== 'string' && contenido.some(b => b.type === 'image');

/**
 * Si espera a que acabe el turno y no sólo el paso, porque así se pidió. Las fotos y lo largo también: le llegan
 * enteros en uno nuevo, y lo que se escribió después no se les adelanta.
 */
export function alFinal(espera: ReadonlyMap<string, MensajeEnEspera>, id: string): boolean {
  if (espera.get(id)?.alFinal) return true;
  return [...espera.values()].some(
    ({ id: suya, contenido, alFinal: aparte }) =>
      suya <= id &&
      !aparte &&
      (conFotos(contenido) || JSON.stringify(textoDe(contenido)).length > CABE),
  );
}

/** Los nombres de los archivos, sin su carpeta. */
export const soloNombres = (rutas: readonly string[]): string[] =>
  rutas
    .map(ruta => String(ruta).split(/[\\/]/).at(-1) ?? '')
    .filter(Boolean)
    .slice(0, TOPE_ADJUNTOS);

/** Hace las carpetas de la espera; sin ellas (null), lo que se escriba se manda de una vez. */
export function prepararEspera(carpeta: string): string | null {
  try {
    for (const parte of ['pendientes', 'leidos', 'soltados'])
      mkdirSync(join(carpeta, parte), { recursive: true, mode: 0o700 });
    return carpeta;
  } catch {
    return null;
  }
}

const en = (carpeta: string, parte: string, id: string) => join(carpeta, parte, `${id}.json`);

const sePudo = (paso: () => void): boolean => {
  try {
    paso();
    return true;
  } catch {
    return false;
  }
};

export function poner(
  carpeta: string | null,
  { id, contenido, visible, adjuntos = [], alFinal: hastaElFinal }: MensajeEnEspera,
  t = new Date(),
): boolean {
  const texto = textoDe(contenido).trim();
  if (!carpeta || !idValido(id) || !texto) return false;
  const mensaje: WaitingMessage = {
    id,
    t: t.toISOString(),
    texto: recortar(texto, TOPE_TEXTO),
    fotos: conFotos(contenido),
    ...(hastaElFinal && { alFinal: true }),
    ...(typeof visible === 'string' && { visible: recortar(visible, TOPE_TEXTO) }),
    ...(adjuntos.length > 0 && { adjuntos: soloNombres(adjuntos) }),
  };
  // Fuera de `pendientes`, para que nadie lea uno a medias.
  const provisional = join(carpeta, `.${id}.tmp`);
  const puesto = sePudo(() => {
    writeFileSync(provisional, JSON.stringify(mensaje), { mode: 0o600 });
    renameSync(provisional, en(carpeta, 'pendientes', id));
  });
  if (!puesto) sePudo(() => rmSync(provisional, { force: true }));
  return puesto;
}

/** La persona lo retira; false si el asistente ya lo tomó. */
export const quitar = (carpeta: string | null, id: string): boolean =>
  Boolean(carpeta) && idValido(id) && sePudo(() => unlinkSync(en(carpeta!, 'pendientes', id)));

/** El turno acabó sin que lo leyera: se saca para mandarlo en uno nuevo. */
export const soltar = (carpeta: string | null, id: string): boolean =>
  Boolean(carpeta) &&
  idValido(id) &&
  sePudo(() => renameSync(en(carpeta!, 'pendientes', id), en(carpeta!, 'soltados', id)));

/** De esas ids, las que el asistente ya leyó. */
export const leidos = (carpeta: string | null, ids: readonly string[]): string[] =>
  carpeta ? ids.filter(id => idValido(id) && existsSync(en(carpeta, 'leidos', id))) : [];
