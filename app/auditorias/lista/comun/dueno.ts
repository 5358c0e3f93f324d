// De quién es la carpeta que se escogió para el cliente, según las facturas que tiene.

import type { DuenoDeCarpeta } from '../../../cimientos/nucleo/comun/alta.ts';
import { sinAcentos } from '../../../cimientos/texto/comun/orden.ts';

/** Lo que dos empresas distintas comparten en su nombre sin ser la misma. */
const COMUNES = new Set(
  's a de c v sa cv sc r l rl srl sapi sab ac ab del la el los las y e en mexico sociedad anonima capital variable civil responsabilidad limitada cia compania sas spr sofom enr iap'.split(
    ' ',
  ),
);

const palabrasDe = (nombre: string): Set<string> =>
  new Set(
    (sinAcentos(nombre).match(/[a-z0-9]{2,}/g) ?? []).filter(palabra => !COMUNES.has(palabra)),
  );

export interface OtraEmpresa {
  nombre: string;
  rfc: string | null;
  de: number;
  total: number;
}

/** La empresa que dicen las facturas, si no es la del alta; null si es la misma o no se puede saber. */
export function pareceDeOtra(
  empresa: string,
  dueno: DuenoDeCarpeta | null | undefined,
): OtraEmpresa | null {
  if (!dueno?.sabe || !dueno.nombre) return null;
  const [una, otra] = [palabrasDe(empresa), palabrasDe(dueno.nombre)];
  if (una.size === 0 || otra.size === 0) return null;
  // De un grupo, la constructora y la inmobiliaria se llaman igual menos en eso, y son dos clientes.
  const [corto, largo] = una.size < otra.size ? [una, otra] : [otra, una];
  if ([...corto].every(palabra => largo.has(palabra))) return null;
  return { nombre: dueno.nombre, rfc: dueno.rfc || null, de: dueno.de ?? 0, total: dueno.total };
}
