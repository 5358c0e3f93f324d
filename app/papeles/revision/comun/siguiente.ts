// El papel que sigue después de aprobar uno, para revisar varios sin regresar a la lista.
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';

const esElMismo = (uno: Papel, otro: Papel) =>
  String(uno.rubro) === String(otro.rubro) && uno.nombre === otro.nombre;

/**
 * Lo puede aprobar quien revisa: ya está terminado y tiene qué abrir. El que espera la firma del socio, sólo él:
 * `firma` dice si quien revisa lo es.
 */
export const seRevisa = ({ estado, corrida, primera_firma }: Papel, firma: boolean): boolean =>
  estado === 'listo' && Boolean(corrida) && (firma || !primera_firma);

/** El primero después del aprobado y, si no hay, el primero de la lista. */
export function siguiente(
  papeles: readonly Papel[],
  aprobado: Papel,
  firma: boolean,
): Papel | null {
  const lugar = papeles.findIndex(papel => esElMismo(papel, aprobado));
  const enOrden = [...papeles.slice(lugar + 1), ...papeles.slice(0, Math.max(lugar, 0))];
  return enOrden.find(papel => seRevisa(papel, firma)) ?? null;
}
