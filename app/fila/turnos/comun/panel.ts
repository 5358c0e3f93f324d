// Lo que el panel enseña de la fila de papeles.

import type { PrepGasto } from '../../preparacion/comun/medidas.ts';
import type { PaperBoardView } from '../../tablero/comun/vista.ts';
import type { MemoriaFila, MemoryWaitNotice } from './memoria/espera.ts';
import type { ScheduledRequestView } from './programados/registro.ts';

export interface DeLaFila {
  /** Papeles que llevan rato esperando memoria, de la auditoría que sean. */
  memoria: MemoryWaitNotice | null;
  /** Lo que dice el renglón de un papel en la fila mientras alguno espera memoria. */
  memoriaFila: MemoriaFila | null;
  /** Lo que se le va a pedir después al asistente de esta auditoría. */
  programados: ScheduledRequestView[] | null;
  /** Cómo trabaja cada papel; null mientras no se sabe. */
  tablero: PaperBoardView | null;
  /** Lo que suele llevarse preparar una auditoría en esta compu. */
  prepGasto: PrepGasto | null;
}
