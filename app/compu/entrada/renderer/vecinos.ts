// Las pantallas por las que se pasa al entrar. Cada una pone lo suyo al cargar:
//
//   ponerVecinosDeLaEntrada({ faltanLeyes, pintarLeyes });
//
// La que nadie puso no existe todavía, y la entrada sigue de largo.

export interface EstadoDeLinux {
  /** Windows trabaja dentro de Linux. */
  activo: boolean;
  listo: boolean;
  /** Espera que la compu se reinicie. */
  pendiente?: unknown;
  corriendo?: boolean;
}

export interface VecinosDeLaEntrada {
  /** Cómo está Linux, leído una vez. */
  linux(): Promise<EstadoDeLinux | null>;
  /** Pinta la pantalla de Linux antes de empezar. */
  pintarLinux(): void;
  /** La persona todavía no dice de qué estado son las leyes que usa. */
  faltanLeyes(): Promise<boolean>;
  /** Pinta la pregunta de las leyes. */
  pintarLeyes(): Promise<unknown>;
}

export const vecinosDeLaEntrada: Readonly<Partial<VecinosDeLaEntrada>> = {};

export function ponerVecinosDeLaEntrada(nuevos: Partial<VecinosDeLaEntrada>): void {
  Object.assign(vecinosDeLaEntrada, nuevos);
}
