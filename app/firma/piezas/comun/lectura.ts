/** Cuándo y dónde se lee lo que dice una parte de la firma. */
export interface Lectura {
  /** Con el legajo cerrado ya nadie hace nada: no se promete. */
  cerrado?: boolean;
  /** Con el informe fechado, la opinión ya se dio. */
  fechado?: boolean;
  /** Quien mira la copia de una auditoría no la lleva: no se le pide que lo haga. */
  enCopia?: boolean;
}
