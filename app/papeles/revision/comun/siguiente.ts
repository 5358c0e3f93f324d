// El papel que sigue después de aprobar uno, para revisar varios sin regresar a la lista.
import { leTocaAprobar, type Papel } from '../../../cimientos/panel/comun/avance.ts';
import type { PapelConEquipo } from '../../../equipo/entre_compus/comun/papeles.ts';

const esElMismo = (uno: Papel, otro: Papel) =>
  String(uno.rubro) === String(otro.rubro) && uno.nombre === otro.nombre;

/** Lo puede aprobar quien revisa, y tiene qué abrir. */
export const seRevisa = (papel: Papel, firma: boolean): boolean =>
  Boolean(papel.corrida) && leTocaAprobar(papel, firma);

/** El primero después del aprobado y, si no hay, el primero de la lista. */
export function siguiente(
  papeles: readonly PapelConEquipo[],
  aprobado: Papel,
  firma: boolean,
): PapelConEquipo | null {
  const lugar = papeles.findIndex(papel => esElMismo(papel, aprobado));
  const enOrden = [...papeles.slice(lugar + 1), ...papeles.slice(0, Math.max(lugar, 0))];
  const leToca = (papel: PapelConEquipo) =>
    papel.suyo ? papel.suyo.puedo.aprobar : seRevisa(papel, firma);
  return enOrden.find(leToca) ?? null;
}
