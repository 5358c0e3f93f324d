// El respaldo de cada compu, en una pastilla. La nube sólo sabe lo del último aviso de cada una; de ésta se sabe lo de ahora.
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { diaEnQueFue } from '../../../cimientos/texto/comun/cuando_fue.ts';

/** De la peor a la mejor. */
export const PEOR = ['falta', 'nunca', 'atrasado', 'al_dia'] as const;
export type EstadoDeRespaldo = (typeof PEOR)[number];

export interface ResumenDeRespaldo {
  estado?: string | null;
  /** El más viejo de los últimos buenos; null si una auditoría no tiene. */
  ultimo?: string | null;
}

interface Prueba {
  fecha?: string;
  ok?: boolean;
  sin_probar?: boolean;
}

interface DeUnaAuditoria {
  estado?: string;
  ultimo?: { fecha: string } | null;
  simulacro?: Prueba | null;
}

const momento = (fecha: string | undefined) => Date.parse(fecha ?? '');

/** El último que se guardó se perdió o no pasó su prueba; la que es de antes de él ya no dice nada. */
export const noPasa = (
  prueba: Prueba | null | undefined,
  ultimo: { fecha?: string } | null | undefined,
): boolean =>
  prueba?.ok === false && !prueba.sin_probar && momento(prueba.fecha) >= momento(ultimo?.fecha);

export function elPeor<Una extends { estado?: string }>(lista: readonly Una[]): Una | undefined {
  const lugar = ({ estado }: Una) => PEOR.indexOf(estado as EstadoDeRespaldo);
  return lista.toSorted((una, otra) => lugar(una) - lugar(otra)).find(una => lugar(una) >= 0);
}

export function deLaCompu(
  lista: readonly (DeUnaAuditoria | null)[] | null,
): ResumenDeRespaldo | null {
  const suyas = (lista ?? []).flatMap(una => (una?.estado && una.estado !== 'prueba' ? [una] : []));
  if (suyas.length === 0) return null;
  const sinServir = suyas.some(({ simulacro, ultimo }) => noPasa(simulacro, ultimo));
  const fechas = suyas.map(una => una.ultimo?.fecha ?? '').sort();
  const estado = sinServir ? 'falta' : (elPeor(suyas)?.estado ?? null);
  return { estado, ultimo: fechas[0] || null };
}

export function pastilla(
  resumen: ResumenDeRespaldo | null | undefined,
  ahora = Date.now(),
): (Pill & { texto: string; tono: 'verde' | 'amarillo' | 'rojo' }) | null {
  if (!resumen?.estado) return null;
  if (resumen.estado === 'al_dia')
    return { texto: `Respaldo: ${diaEnQueFue(resumen.ultimo, ahora)}`, tono: 'verde' };
  if (resumen.estado === 'atrasado') return { texto: 'Respaldo atrasado', tono: 'amarillo' };
  if (resumen.estado === 'nunca') return { texto: 'Sin respaldo todavía', tono: 'amarillo' };
  return { texto: 'Sin respaldo', tono: 'rojo' };
}
