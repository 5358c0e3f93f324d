// Cómo se declara lo que cruza entre la página y el proceso principal. Cada tema escribe su tabla
// con estas piezas; de ella salen el objeto `varemo` de la página, sus tipos, los de quien
// contesta y la lista de canales que no se anotan en la bitácora.

import type { Trabajo } from './trabajo.ts';

export type { Trabajo } from './trabajo.ts';

// biome-ignore lint/suspicious/noExplicitAny: cualquier firma sirve; la fija quien declara el miembro
type Firma = (...args: any[]) => unknown;

/** Lo que se contesta a lo que se pide en una que esta compu no conoce. */
export const YA_NO_ESTA = 'Esa auditoría ya no está en esta compu.';

/** Una petición de la página: se pregunta con `F` y se contesta lo que `F` regresa. */
export interface Peticion<F extends Firma> {
  readonly clase: 'peticion';
  readonly canal: string;
  /** Se pregunta a cada rato: cuando sale bien no deja renglón en la bitácora. */
  readonly callada: boolean;
  /** Lo que se manda siempre, diga lo que diga quien llama. */
  readonly siempre?: readonly unknown[];
  /** Su último argumento es la auditoría de la que habla. */
  readonly deUna?: true;
  readonly firma?: F;
}

/** Un aviso del proceso principal a la página, con un solo dato o con ninguno. */
export interface Aviso<T> {
  readonly clase: 'aviso';
  readonly canal: string;
  readonly dato?: T;
}

// biome-ignore lint/suspicious/noExplicitAny: una tabla mezcla firmas distintas
export type Tabla = Readonly<Record<string, Peticion<any> | Aviso<any>>>;

export function pide<F extends Firma>(
  canal: string,
  opciones: { callada?: boolean; siempre?: readonly unknown[] } = {},
): Peticion<F> {
  return {
    clase: 'peticion',
    canal,
    callada: opciones.callada ?? false,
    ...(opciones.siempre && { siempre: opciones.siempre }),
  };
}

/** Lo que pide `F`, y al final la auditoría en la que la persona lo pidió. */
type EnLaSuya<F extends Firma> = (...args: [...Parameters<F>, trabajo: Trabajo]) => ReturnType<F>;

/**
 * Una petición sobre una auditoría. La página la toma al momento del clic, antes de preguntar o esperar
 * nada, y quien contesta trabaja en ésa aunque ya se vea otra:
 *
 *   satComparar: pideDe<() => SatState | null>('sat:comparar'),   // varemo.satComparar(visor.trabajo)
 */
export const pideDe = <F extends Firma>(
  canal: string,
  opciones: { callada?: boolean } = {},
): Peticion<EnLaSuya<F>> => ({ ...pide<EnLaSuya<F>>(canal, opciones), deUna: true });

export function avisa<T = void>(canal: string): Aviso<T> {
  return { clase: 'aviso', canal };
}

type Contesta<F extends Firma> = Awaited<ReturnType<F>>;

/** Lo que la página ve de una tabla. */
export type Puente<T extends Tabla> = {
  readonly [K in keyof T]: T[K] extends Peticion<infer F>
    ? (...args: Parameters<F>) => Promise<Contesta<F>>
    : T[K] extends Aviso<infer D>
      ? (alLlegar: (dato: D) => void) => void
      : never;
};

type Peticiones<T extends Tabla> = {
  [K in keyof T]: T[K] extends { clase: 'peticion' } ? K : never;
}[keyof T];

/** A quien contesta, de la auditoría le llega su carpeta; en qué año se pidió lo dice `anoPedido`. */
type SuCarpeta<A> = A extends Trabajo ? string : A;
export type Llega<A> = A extends Trabajo
  ? string
  : 'trabajo' extends keyof A
    ? { [K in keyof A]: K extends 'trabajo' ? SuCarpeta<A[K]> : A[K] }
    : A;
type Llegan<A extends readonly unknown[]> = { [I in keyof A]: Llega<A[I]> };

/** Lo que el proceso principal tiene que contestar de una tabla: todo, y con esa forma. */
export type Respuestas<T extends Tabla> = {
  [K in Peticiones<T>]: T[K] extends Peticion<infer F>
    ? (...args: Llegan<Parameters<F>>) => Contesta<F> | Promise<Contesta<F>>
    : never;
};
