// El OneDrive del despacho, del que salen las ligas de cada papel a sus fuentes.

export interface EstadoMicrosoft {
  /** Los dos datos de la aplicación del despacho; null si todavía no la hay. */
  aplicacion: string | null;
  directorio: string | null;
  /** Quien usa esta compu ya entró con su cuenta. */
  conectado: boolean;
}

/** Lo que se escribe en la página de Microsoft. */
export interface CodigoDeMicrosoft {
  codigo: string;
  pagina: string;
  minutos: number;
}

export interface VistaOneDrive extends EstadoMicrosoft {
  /** Hay uno esperando a que la persona entre con él. */
  codigo?: CodigoDeMicrosoft;
}
