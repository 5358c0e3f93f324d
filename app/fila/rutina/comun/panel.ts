// Lo que el panel sabe de la rutina del día de la auditoría abierta.
import type { GastoMediano } from './uso.ts';

export interface DeLaRutina {
  /** Lo que suele gastar cada vuelta. */
  rutinaGasto: GastoMediano | null;
  /** Cuál vuelta confirma lo que parece haber llegado. */
  confirmaEspera: string | null;
}
