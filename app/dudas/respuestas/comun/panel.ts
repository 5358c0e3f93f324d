import type { GastoMediano } from '../../../fila/rutina/comun/uso.ts';
import type { AnswersView } from './registros.ts';

export interface DeLasRespuestas {
  respuestas: AnswersView | null;
  /** Lo que suele llevarse leer una. */
  respuestasGasto: GastoMediano | null;
}
