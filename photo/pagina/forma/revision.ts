/** Lo que comparten las reglas de forma en una revisión. */
export interface Revision {
  seVe(elemento: Element): boolean;
  /** El texto de la página como lo ve quien la lee. */
  leido: string;
}
