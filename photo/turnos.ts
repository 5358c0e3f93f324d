// Lo que se dicen quien reparte las escenas y cada aplicación que las toma.
import type { Cielo, FotoTomada } from './resumen.ts';

export type DelProceso =
  | { renglon: string }
  | { foto: FotoTomada }
  /** Ya acabó la que tenía, o apenas abrió. */
  | { libre: true };

export type Encargo =
  | { escena: string; cielos: readonly Cielo[] }
  /** Una sola foto de la página, después de correr `antes` en ella. */
  | { suelta: string; antes?: string | undefined }
  | { acaba: true };
