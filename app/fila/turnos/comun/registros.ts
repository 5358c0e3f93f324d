// Lo que se sabe del límite de uso de Claude, y lo que de eso se enseña.

/** Los puntos de cada ventana que se guardan para la persona. */
export const RESERVA = 10;

/** Una ventana de uso como la dijo Claude Code. */
export interface UsageWindow {
  pct: number;
  /** Cuándo se renueva, con las palabras de Claude Code: «Oct 7 at 6pm». */
  renueva: string | null;
  /** Lo mismo, en milisegundos. */
  hasta: number | null;
}

/** Cuánto llevaban las cinco horas en un momento. */
export interface Sample {
  t: number;
  pct: number;
  hasta: number | null;
}

export interface LimitsRecord {
  semana: UsageWindow;
  /** null: el plan no tiene ventana de cinco horas. */
  cinco: UsageWindow | null;
  cuando: number;
  /** De la ventana de cinco horas en curso, de la más vieja a la más nueva. */
  historial: Sample[];
}

/** Una ventana de uso que todavía no se renueva. */
export interface VentanaVista {
  pct: number;
  /** Cuándo se renueva, en palabras. */
  renueva: string | null;
}

export interface LimitsView {
  /** Cuándo se leyó, en milisegundos. */
  cuando: number | null;
  semana: VentanaVista | null;
  cinco: VentanaVista | null;
  /** El plan no tiene ventana de cinco horas. */
  sinCinco: boolean;
  sinDato: boolean;
  /** Hace cuánto se leyó, si ya pasó una hora. */
  hace: string | null;
  /** A qué paso van las cinco horas. */
  ritmo: string | null;
}
