export interface DeLasLecciones {
  /** Cuándo cambió lo que deja la auditoría al terminar; 0 si no hay nada. */
  lecciones: number;
}
