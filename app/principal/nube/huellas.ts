// Las huellas con las que la nube conoce auditorías y compus sin saber cómo se llaman.
import { createHmac } from 'node:crypto';
import type { CloudConfig } from '../../comun/nube/registros.ts';
import type { Alta } from '../../comun/nucleo/registros.ts';
import { partes } from './config.ts';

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

export const huellaDe = (llave: string, tipo: 'empresa' | 'compu', valor: string): string =>
  createHmac('sha256', llave).update(`${tipo}\n${valor}`).digest('hex').slice(0, 32);

/** La huella de esta compu, o null si no está en un despacho o no tiene número. */
export const miHuellaCompu = (config: CloudConfig | null): string | null =>
  config?.compu ? huellaDe(partes(config.licencia)[1], 'compu', config.compu) : null;

/** Con qué se presenta una petición: el acceso y las huellas, nunca la llave. */
export function encabezados(config: CloudConfig, empresa?: string): Record<string, string> {
  const [acceso, llave] = partes(config.licencia);
  const deEmpresa = plano(empresa);
  const deCompu = miHuellaCompu(config);
  return {
    Authorization: `Bearer ${acceso}`,
    ...(deEmpresa && { 'X-Varemo-Empresa': huellaDe(llave, 'empresa', deEmpresa) }),
    ...(deCompu && { 'X-Varemo-Compu': deCompu }),
  };
}
