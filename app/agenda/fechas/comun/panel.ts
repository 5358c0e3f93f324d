import type { DatesRecord } from './ver.ts';

export interface DeLasFechas {
  fechas: DatesRecord | null;
}
