// De la tabla del puente a las funciones que la página llama.
import type { Tabla } from '../comun/tabla.ts';

export interface Hilo {
  pedir(canal: string, argumentos: unknown[]): Promise<unknown>;
  mandar(canal: string, dato: unknown): void;
  al(canal: string, f: (dato: unknown) => void): void;
  rutaDe(archivo: File): Promise<string | null>;
}

const LETRAS = 300;

export function armarPuente(tabla: Tabla, hilo: Hilo): Readonly<Record<string, unknown>> {
  const miembros = Object.entries(tabla).map(([nombre, m]) => [
    nombre,
    m.clase === 'aviso'
      ? (alLlegar: (dato?: unknown) => void) =>
          hilo.al(m.canal, dato => (dato === undefined ? alLlegar() : alLlegar(dato)))
      : (...argumentos: unknown[]) => hilo.pedir(m.canal, m.siempre ? [...m.siempre] : argumentos),
  ]);
  return Object.freeze({
    ...Object.fromEntries(miembros),
    anotar: (texto: unknown) => hilo.mandar('anotar', String(texto || '').slice(0, LETRAS)),
    rutaDe: (archivo: File) => hilo.rutaDe(archivo),
  });
}
