// Las carpetas del equipo que un programa no pudo crear desde Linux: las crea la aplicación, pero
// sólo si son de las suyas y están en la carpeta del equipo de una auditoría de esta compu.
import { posix, win32 } from 'node:path';
import { puerta } from '../../carpetas/principal/puerta.ts';
import { esRegistro, textos } from '../../nucleo/comun/formas.ts';

const COMPARTIDA = 'Varemo (para el equipo)';
const LEGAJO = /^Legajo .+ \(Varemo\)$/su;

/** Qué pasó con las carpetas que pidió un programa. */
export interface CarpetasCreadas {
  /** Las que ya están, recién creadas o de antes. */
  creadas: string[];
  fallas: { carpeta: string; codigo: string }[];
  /** Las que no son de Varemo: ni se tocan. */
  rechazadas: string[];
}

const partes = (ruta: string) => ruta.split(/[\\/]/).filter(Boolean);
const igual = (parte: string) => parte.normalize('NFC').toLowerCase();
const absoluta = (ruta: string) => posix.isAbsolute(ruta) || win32.isAbsolute(ruta);

/** Si la carpeta es de Varemo y queda dentro de una de estas carpetas de equipo. */
export function permitida(carpeta: string, equipos: readonly string[]): boolean {
  const suyas = partes(carpeta);
  if (!absoluta(carpeta) || suyas.includes('..')) return false;
  return equipos.some(equipo => {
    const arriba = partes(equipo);
    if (!absoluta(equipo) || arriba.length === 0 || arriba.length >= suyas.length) return false;
    if (!arriba.every((parte, i) => igual(parte) === igual(suyas[i]!))) return false;
    const primera = suyas[arriba.length]!.normalize('NFC');
    return primera === COMPARTIDA || LEGAJO.test(primera);
  });
}

const codigoDe = (error: unknown) =>
  String((error as NodeJS.ErrnoException | null)?.code ?? '')
    .replace(/[^\p{L}\p{N}_]/gu, '')
    .slice(0, 24) || 'ERROR';

export async function crear(
  carpetas: readonly string[],
  equipos: readonly string[],
): Promise<CarpetasCreadas> {
  const hecho: CarpetasCreadas = { creadas: [], fallas: [], rechazadas: [] };
  for (const carpeta of new Set(carpetas)) {
    if (typeof carpeta !== 'string' || carpeta === '') continue;
    if (!permitida(carpeta, equipos)) {
      hecho.rechazadas.push(carpeta);
      continue;
    }
    try {
      await puerta.crearCarpeta(carpeta);
      hecho.creadas.push(carpeta);
    } catch (error) {
      hecho.fallas.push({ carpeta, codigo: codigoDe(error) });
    }
  }
  return hecho;
}

/** Las carpetas que pide la respuesta ya leída de un programa. */
export function deLaSalida(respuesta: unknown): string[] {
  const pedidas = (respuesta as { por_crear?: unknown } | null)?.por_crear;
  return textos(pedidas).filter(Boolean);
}

/** Corre un programa y, si pide carpetas y alguna quedó, lo corre una vez más. */
export async function conCarpetas<R extends { salida: string }>(
  correr: () => Promise<R>,
  {
    faltan,
    equipos,
    anotar,
  }: {
    faltan: (resultado: R) => string[];
    equipos: () => readonly string[] | Promise<readonly string[]>;
    anotar?: (hecho: CarpetasCreadas) => void;
  },
): Promise<R & { antes?: string }> {
  const primero = await correr();
  const pedidas = faltan(primero);
  if (pedidas.length === 0) return primero;
  try {
    const hecho = await crear(pedidas, await equipos());
    anotar?.(hecho);
    if (hecho.creadas.length === 0) return primero;
  } catch {
    return primero; // Sin saber cuáles son las del equipo no se crea nada.
  }
  return { ...(await correr()), antes: primero.salida };
}

/** Lo que se anota en la bitácora: cuántas y por qué, nunca sus rutas. */
export function enPalabras({ creadas, fallas, rechazadas }: CarpetasCreadas): string[] {
  const carpetas = (n: number) => `${n} ${n === 1 ? 'carpeta' : 'carpetas'}`;
  const frases: string[] = [];
  if (creadas.length > 0)
    frases.push(
      `la app creó ${carpetas(creadas.length)} en la carpeta del equipo que no se pudieron crear desde Linux`,
    );
  if (fallas.length > 0) {
    const codigos = [...new Set(fallas.map(f => f.codigo))].join(', ');
    frases.push(
      `no se ${fallas.length === 1 ? 'pudo' : 'pudieron'} crear ${carpetas(fallas.length)} en la carpeta del equipo (${codigos})`,
    );
  }
  if (rechazadas.length > 0) {
    const una = rechazadas.length === 1;
    frases.push(
      `${carpetas(rechazadas.length)} que pidió un programa no ${una ? 'es' : 'son'} de Varemo: no se ${una ? 'creó' : 'crearon'}`,
    );
  }
  return frases;
}

/** Lo que se anota si un programa no pudo escribir en la carpeta del equipo; null si no hay nada que decir. */
export function sinEscribir(parte: unknown): string | null {
  if (!esRegistro(parte) || parte.ok === true || parte.razon !== 'sin_escribir') return null;
  const limpio = String(parte.detalle ?? '')
    .replace(/[^\w áéíóúñÁÉÍÓÚÑ]/g, '')
    .slice(0, 40);
  return `no se pudo escribir en la carpeta del equipo (${limpio || 'sin su código'})`;
}
