// Preparar Linux en una compu con Windows: lo que la página pide y lo que se le avisa.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';

export interface AvanceLinux {
  /** Del 1 al 7: el más avanzado al que se llegó. */
  paso: number;
  texto: string;
  /** Windows le está pidiendo permiso a la persona. */
  permiso: boolean;
}

export interface FallaDeLinux {
  error: string;
  /** Lo último que dijeron Windows y Linux. */
  ultimos?: readonly string[];
  /** Linux no arranca por falta de la virtualización. */
  virtualizacion?: boolean;
  /** Hasta dónde se llegó; 0 si no empezó ninguno. */
  paso?: number;
}

export type PreparacionDeLinux = { ok: true } | { reiniciar: true } | FallaDeLinux;

export interface EstadoDeLinux {
  /** En esta compu se trabaja dentro de Linux. */
  activo: boolean;
  listo: boolean;
  /** Una preparación se quedó a medias y sigue ahora, o espera a que Windows se reinicie. */
  pendiente: 'seguir' | 'reiniciar' | null;
  corriendo: boolean;
  avance: AvanceLinux | null;
}

export const linux = {
  linuxEstado: pide<() => EstadoDeLinux>('linux:estado', { callada: true }),
  /** Prepara Linux, o se une a la preparación que ya corre; contesta cómo acabó. */
  prepararLinux: pide<() => PreparacionDeLinux>('linux:preparar'),
  alAvanceLinux: avisa<AvanceLinux>('linux:avance'),
  /** Reinicia Windows en ese momento. */
  reiniciarCompu: pide<() => boolean>('linux:reiniciar'),
  /** Abre lo que quedó escrito de la preparación. */
  bitacoraLinux: pide<() => { ok: true } | { error: string }>('linux:bitacora'),
};
