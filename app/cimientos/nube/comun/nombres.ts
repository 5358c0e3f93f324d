// Los nombres de una auditoría: el que se ve y el permanente, con el que se reconoce en la nube.
import type { Alta } from '../../nucleo/comun/registros.ts';

/** Un nombre sin acentos, mayúsculas ni espacios de más: dos formas de escribirlo dan la misma. */
export const plano = (nombre: unknown): string =>
  String(nombre ?? '')
    .normalize('NFKD')
    .replace(/[^\x00-\x7f]/g, '')
    .toLowerCase()
    .replace(/[ \t\n\r\f\v]+/g, ' ')
    .trim();

/** El nombre permanente de una auditoría: no cambia aunque la empresa cambie de nombre. */
export const identidad = (alta: Pick<Alta, 'identidad' | 'empresa'> | null | undefined): string =>
  alta?.identidad || alta?.empresa || '';

export interface Nombres {
  /** El que se ve: viaja cifrado. */
  nombre: string;
  /** El permanente: sólo viaja su huella. */
  identidad: string;
}

export const nombresDe = (empresa: string | { nombre: string; identidad?: string }): Nombres =>
  typeof empresa === 'string'
    ? { nombre: empresa, identidad: empresa }
    : { nombre: empresa.nombre, identidad: empresa.identidad || empresa.nombre };
