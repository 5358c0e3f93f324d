// Lo que la página pide sobre quién lleva cada auditoría.
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { ConError } from '../../gente/comun/registros.ts';
import type { SinServicio, VistaDeEncargados } from './vista.ts';

/** De una auditoría, quién la lleva; o de una persona, todas las que lleva. `habia`: lo que se veía al escoger. */
export type CambioDeEncargado =
  | { empresa: string; persona: string | null; habia?: string | null }
  | { persona: string; empresas: string[]; habia?: Readonly<Record<string, string>> };

export interface EncargadosGuardados {
  ok: true;
  encargados: Record<string, string>;
  /** No se cambió: a éste lo puso alguien más mientras se escogía. */
  yaEs?: string;
}

export const encargados = {
  encargados: pide<() => ConError<VistaDeEncargados> | SinServicio | null>('encargados:leer', {
    callada: true,
  }),
  /** Contesta cómo quedan todas. */
  guardarEncargados:
    pide<(cambio: CambioDeEncargado) => ConError<EncargadosGuardados>>('encargados:guardar'),
};
