// Cuándo le toca a una auditoría poner al día sus copias sin el asistente.
import { partesDe } from '../../../cimientos/puente/comun/trabajo.ts';
import {
  type Horario,
  normalizar,
  paraPantalla,
  type RutinaVista,
  ultimaVuelta,
  yaPaso,
} from '../../../fila/rutina/comun/horario.ts';

/** Mientras no se sepa otra cosa. */
export const RUTINA: RutinaVista = paraPantalla(normalizar(null));

/** Lo último que se supo de las copias de una auditoría. */
export interface CopiaSola {
  cuando: string;
  nuevo?: number;
  cambio?: number;
  sinBajar?: number;
  error?: 'sin_permiso' | 'no_se_pudo' | null;
  /** No se trabaja en equipo: no había nada que copiar. */
  sinEquipo?: true;
  /** Se acaba de dar de alta. */
  alta?: true;
}

/** La vuelta de la rutina que ya pasó y no se atendió; null si ninguna. Las perdidas se atienden una vez. */
export function tocaCopia(
  rutina: Horario,
  ahora: number,
  ultima: string | undefined,
): number | null {
  const vuelta = ultimaVuelta(rutina, ahora);
  return vuelta === undefined || yaPaso(ultima, vuelta, ahora) ? null : vuelta;
}

const LAS_QUE_YA_NO = 80;

/** De cada año, las de auditorías que siguen en la compu se quedan todas; de las demás, las más nuevas. */
export function limitar(
  hechas: Record<string, CopiaSola>,
  conocidas: readonly string[],
): Record<string, CopiaSola> {
  const deAqui = new Set(conocidas);
  const todas = Object.entries(hechas).sort(([, a], [, b]) => b.cuando.localeCompare(a.cuando));
  const sigue = ([trabajo]: [string, CopiaSola]) => deAqui.has(partesDe(trabajo).carpeta);
  const otras = todas.filter(una => !sigue(una)).slice(0, LAS_QUE_YA_NO);
  return Object.fromEntries([...todas.filter(sigue), ...otras]);
}
