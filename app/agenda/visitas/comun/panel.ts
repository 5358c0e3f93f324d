/*
 * Types the panel's visits entry, null when nothing is shown.
 */
import type { VisitsRecord } from './ver.ts';

export interface DeLasVisitas {
  visitas: VisitsRecord | null;
}
