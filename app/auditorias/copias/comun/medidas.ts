// Tamaños y cuentas de archivos, en palabras.
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';

const GB = 1e9;
const MB = 1e6;

export function peso(bytes: number): string {
  if (bytes >= GB) return `${conComas(Math.round((bytes / GB) * 10) / 10)} GB`;
  return `${conComas(bytes > 0 ? Math.max(1, Math.round(bytes / MB)) : 0)} MB`;
}

export const archivos = (n: number): string => (n === 1 ? '1 archivo' : `${conComas(n)} archivos`);
