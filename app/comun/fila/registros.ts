// Lo que la página sabe del límite de uso de Claude.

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
