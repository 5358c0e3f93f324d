// Lo que la entrada recuerda mientras viva la página.

export const entrada = {
  /** La pantalla que se muestre regresa a los primeros pasos en lugar de seguir; al regresar, se quita. */
  volverAGuia: false,
  /** Escogió ver las auditorías sin conectar su cuenta de Claude. */
  sinCuenta: false,
};
