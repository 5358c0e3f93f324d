// El encabezado de una pieza: qué es y de qué época, en una sola forma posible de escribirlo.
import { esRegistro } from '../../nucleo/comun/formas.ts';

/** A qué paso se rellena cada tipo de pieza, para que su medida diga poco de lo que lleva. */
export const PIEZA_BLOQUE = {
  resumen: 4096,
  manifiesto: 4096,
  estado: 4096,
  nota: 4096,
  papel: 65_536,
  conteo: 65_536,
  decision: 1024,
  resultado: 1024,
  llaves: 1024,
} as const;

export type TipoDePieza = keyof typeof PIEZA_BLOQUE;

/** `t` es el tipo, `e` la época de la llave y `v`, si viene, la versión. */
export type EncabezadoPieza = { t: TipoDePieza; e: number } & Record<string, string | number>;

export const PIEZA_ENCABEZADO_MAX = 512;

const esTipo = (t: unknown): t is TipoDePieza =>
  typeof t === 'string' && Object.hasOwn(PIEZA_BLOQUE, t);

const esValor = (valor: unknown) =>
  typeof valor === 'string'
    ? /^[\w.:-]{0,64}$/.test(valor)
    : Number.isSafeInteger(valor) && (valor as number) >= 0;

/** El encabezado con sus claves en orden, todo en ASCII; falla con una frase si algo no cabe en él. */
export function encabezadoPieza(e: unknown): string {
  if (!esRegistro(e) || !esTipo(e.t) || !Number.isInteger(e.e))
    throw new Error('encabezado sin tipo o sin época');
  const enOrden: Record<string, unknown> = {};
  for (const clave of Object.keys(e).sort()) {
    if (!/^[a-z]{1,8}$/.test(clave)) throw new Error('encabezado con una llave rara');
    if (!esValor(e[clave])) throw new Error('encabezado con un valor raro');
    enOrden[clave] = e[clave];
  }
  const texto = JSON.stringify(enOrden);
  if (texto.length > PIEZA_ENCABEZADO_MAX) throw new Error('encabezado demasiado largo');
  return texto;
}

/** El encabezado escrito en una pieza; sólo vale si está en su única forma. */
export function leerEncabezado(escrito: string): EncabezadoPieza {
  try {
    const leido = JSON.parse(escrito);
    if (encabezadoPieza(leido) === escrito) return leido;
  } catch {
    // Cualquier falla es la misma para quien abre la pieza.
  }
  throw new Error('encabezado raro');
}
