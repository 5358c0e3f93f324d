import type { MaterialidadRecomendada } from './materialidad.ts';
import type { VisitsRecord } from './ver.ts';

export interface DeLasVisitas {
  visitas: VisitsRecord | null;
  /** La que recomienda el asistente, mientras no se decida. */
  materialidad: MaterialidadRecomendada | null;
}
