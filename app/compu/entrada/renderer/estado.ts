// Lo que la entrada recuerda mientras viva la página.

export const entrada = {
  /** La pantalla que se muestre regresa a los primeros pasos en lugar de seguir; al regresar, se quita. */
  volverAGuia: false,
  /** Escogió ver las auditorías sin conectar su cuenta de Claude. */
  sinCuenta: false,
  /** La pantalla en que iba cuando Varemo se reinició para actualizarse; al llegar a trabajar, se quita. */
  iba: null as string | null,
};
