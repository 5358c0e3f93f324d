/** El mensaje con lo que sólo puede subir o contestar el equipo de la auditoría. */
export interface MensajeAlEquipo {
  /** Qué se pide, en pocas palabras. */
  cosas: string[];
  texto: string;
  mandado: { quien: string; fecha: string } | null;
}

export interface DeLoPedidoAlEquipo {
  pedirEquipo: MensajeAlEquipo | null;
}
