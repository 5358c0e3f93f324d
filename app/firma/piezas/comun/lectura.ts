/** Cuándo y dónde se lee lo que dice una parte de la firma. */
export interface Lectura {
  /** Con el legajo cerrado ya nadie hace nada: no se promete. */
  cerrado?: boolean;
  /** Quien mira la copia de una auditoría no la lleva: no se le pide que lo haga. */
  enCopia?: boolean;
}
