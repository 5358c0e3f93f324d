// Lo que la persona lleva escrito en el alta. Se queda aquí aunque salga de la pantalla.

import type { AltaForm, FirmAuditRow } from '../../../../cimientos/nucleo/comun/alta.ts';
import { almacen } from '../../../../cimientos/piezas/renderer/almacen.ts';
import { type OtraEmpresa, pareceDeOtra } from '../../comun/dueno.ts';
import { altaVacia, type EstadoAlta, formulario as paraMandar } from '../../comun/formulario.ts';

export let alta: EstadoAlta = altaVacia();

/** Se le dan otra vez sus carpetas a una auditoría que cambió de lugar. */
export let mudando = false;

/** Empieza otra alta: lo que no se diga queda como en una nueva. */
export function ponerAlta(suya: Partial<EstadoAlta> = {}, seMudo = false): void {
  alta = { ...altaVacia(), ...suya };
  mudando = seMudo;
}

export const formulario = (): AltaForm =>
  paraMandar(alta, { mudando, quien: almacen.getItem('varemo-quien')?.trim() ?? '' });

/** La empresa de la que parece ser la carpeta del cliente, mientras la persona no conteste. */
export function ajenaDelAlta(): OtraEmpresa | null {
  const { parece, cliente, empresa } = alta;
  if (!parece || parece.ruta !== cliente || parece.confirmada) return null;
  return pareceDeOtra(empresa, parece.r);
}

/** Las parecidas que la persona ya dijo que son otras, con el nombre que tenía escrito. */
const descartadas = new Set<string>();

const llaveParecida = ({ identidad, nombre, ejercicio }: FirmAuditRow): string =>
  [alta.empresa.trim().toLowerCase(), identidad || nombre, ejercicio].join('|');

export const descartar = (una: FirmAuditRow): void => void descartadas.add(llaveParecida(una));
export const descartada = (una: FirmAuditRow): boolean => descartadas.has(llaveParecida(una));
