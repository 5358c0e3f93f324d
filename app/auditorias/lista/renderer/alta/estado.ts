// Lo que la persona lleva escrito en el alta. Se queda aquí aunque salga de la pantalla, y en esta compu
// aunque se cierre la aplicación.

import { plano } from '../../../../cimientos/nube/comun/nombres.ts';
import type { AltaForm, FirmAuditRow } from '../../../../cimientos/nucleo/comun/alta.ts';
import { llaveDe } from '../../../../cimientos/piezas/comun/borradores.ts';
import { almacen } from '../../../../cimientos/piezas/renderer/almacen.ts';
import { borradorSuelto } from '../../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { type OtraEmpresa, pareceDeOtra } from '../../comun/dueno.ts';
import { altaVacia, type EstadoAlta, formulario as paraMandar } from '../../comun/formulario.ts';

const borrador = borradorSuelto(llaveDe('alta'));

function leerBorrador(): EstadoAlta | null {
  try {
    const escrita: Partial<EstadoAlta> | null = JSON.parse(borrador.leer() || 'null');
    return escrita && { ...altaVacia(), ...escrita };
  } catch {
    return null;
  }
}

export let alta: EstadoAlta = leerBorrador() ?? altaVacia();
/** Al cerrar la aplicación, o al ir a otra parte, se quedó una a medias. */
let quedoUna = borrador.leer() !== '';

export const laDeAMedias = (): EstadoAlta | null => (quedoUna ? leerBorrador() : null);
export const esLaDeAMedias = (): boolean => quedoUna && borrador.leer() === JSON.stringify(alta);

/** Se le dan otra vez sus carpetas a una auditoría que cambió de lugar. */
export let mudando = false;

/** Empieza otra alta: lo que no se diga queda como en una nueva. */
export function ponerAlta(suya: Partial<EstadoAlta> = {}, seMudo = false): void {
  alta = { ...altaVacia(), ...suya };
  mudando = seMudo;
}

/** Lo que ya se escogió para la misma empresa, al tomar el nombre exacto de una que ya existe. */
export const susCarpetas = (): Partial<EstadoAlta> => {
  const { cliente, equipo, legajo, base, confirmadas, parece } = alta;
  return { cliente, equipo, legajo, base, confirmadas, parece };
};

/** Con cada cambio. Una que se mudó no es nueva: ésa se vuelve a ofrecer sola. */
export function anotarAlta(): void {
  if (mudando) return;
  const escrita = JSON.stringify(alta);
  borrador.guardar(escrita === JSON.stringify(altaVacia()) ? '' : escrita);
}

/** La persona va a otra parte, quizá por algo que le falta para acabarla. */
export function dejarAMedias(): void {
  quedoUna = borrador.leer() !== '';
}

/** Ya se guardó, o la persona la canceló. */
export function olvidarAlta(): void {
  quedoUna = false;
  borrador.quitar();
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

type Cual = Pick<FirmAuditRow, 'nombre' | 'ejercicio'> & { identidad?: string };

const llaveParecida = ({ identidad, nombre, ejercicio }: Cual): string =>
  [alta.empresa.trim().toLowerCase(), identidad || nombre, ejercicio].join('|');

const llaveDeLaEmpresa = (una: Cual): string =>
  llaveParecida({ ...una, identidad: plano(una.identidad || una.nombre), ejercicio: '' });

export const descartar = (una: FirmAuditRow): void => void descartadas.add(llaveParecida(una));

/**
 * Ya se sabe si es esa empresa: tampoco se pregunta por sus otros años. `esOtra`: ni por el suyo. Quien sigue con otro año y
 * regresa a ése no ha dicho nada de él.
 */
export function contestada(una: FirmAuditRow, esOtra = false): void {
  if (esOtra || una.ejercicio === alta.ejercicio) descartar(una);
  descartadas.add(llaveDeLaEmpresa(una));
}

/** Se dijo que es otra empresa, o que se sigue con otro de sus años. */
export const yaContestada = (una: Cual): boolean => descartadas.has(llaveDeLaEmpresa(una));

export const descartada = (una: FirmAuditRow): boolean =>
  descartadas.has(llaveParecida(una)) || (una.ejercicio !== alta.ejercicio && yaContestada(una));
