// En qué quedó lo que se le mandó a Varemo: un comentario, un diagnóstico o el aviso de una falla. Lo dice
// la fila de salida, y de aquí lo lee todo lo que se lo enseña a la persona.

/** Algo de un cliente que se halló en lo que iba a salir. */
export interface Hallazgo {
  que: string;
  donde?: 'texto' | 'captura';
  porque?: string;
}

export type Envio =
  | { estado: 'recibido'; folio: string | null }
  /** Sale solo: al volver la conexión o, si es por la nube, en cuanto ella lo reciba. */
  | { estado: 'esperando'; porque: 'conexion' | 'nube'; error: string }
  | { estado: 'rechazado'; error: string; quitar?: readonly Hallazgo[]; deLaNube?: boolean }
  /** Salió y no se supo si llegó: no se repite solo. */
  | { estado: 'sin_saber'; error: string };
