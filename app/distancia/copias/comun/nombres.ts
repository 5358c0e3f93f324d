// Cómo se nombra una auditoría del despacho, a quien la lleva y por qué la ve quien la mira.
import { masNueva } from '../../../agenda/agenda/comun/mas_nueva.ts';
import type { CopyEntry, PorQueLaVe } from './registros.ts';

const OTRA_AUDITORIA = 'Otra auditoría del despacho';

export const quienLleva = ({
  persona,
  compu_nombre,
}: {
  persona?: string | null;
  compu_nombre?: string | null;
}): string => (persona ? `la compu de ${persona}` : compu_nombre || 'otra compu del despacho');

export const nombreDe = ({ resumen, nombre }: Pick<CopyEntry, 'resumen' | 'nombre'>): string =>
  resumen?.empresa || nombre || OTRA_AUDITORIA;

/** Como se llama hoy cada una, por su empresa: se lo pudieron corregir después de que se habló de ella. */
export const nombresDeHoy = (
  copias: readonly Pick<CopyEntry, 'empresa' | 'hora' | 'nombre' | 'quitada' | 'resumen'>[],
): ReadonlyMap<string, string> =>
  new Map(
    copias
      .toSorted(masNueva)
      .reverse()
      .flatMap(una => {
        const nombre = una.resumen?.empresa || una.nombre;
        return nombre ? [[una.empresa, nombre]] : [];
      }),
  );

export const conEjercicio = (nombre: string, ejercicio: unknown): string =>
  ejercicio ? `${nombre}, ${ejercicio}` : nombre;

/** De la razón más fuerte a la que menos. Verlas todas no es una razón. */
export const POR_QUE = {
  encargado: 'La llevas como encargado',
  firma: 'La firmas',
  revision: 'La revisas',
  lleva: 'La llevas',
  reparto: 'La repartiste',
  equipo: 'De tu equipo',
  inspeccion: 'La inspeccionas',
  papel: 'Te toca un papel',
  sin_socio: 'Nadie la firma todavía',
  antes: 'Su compu no dice quién la firma',
} as const satisfies Record<Exclude<PorQueLaVe, 'todas'>, string>;

type Razon = keyof typeof POR_QUE;
const ORDEN_POR_QUE = Object.keys(POR_QUE) as Razon[];

export const laMasFuerte = (copias: readonly Pick<CopyEntry, 'porque'>[]): Razon | null =>
  ORDEN_POR_QUE.find(razon => copias.some(({ porque }) => porque === razon)) ?? null;
