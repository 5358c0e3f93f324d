/** Un texto de los que no caben en cuatro renglones de una tarjeta. */
export const LARGO =
  'La fecha límite del memo de continuidad y de la estrategia cambia por lo que se contestó en el pendiente, y la carta compromiso de fechas que guarda el equipo pone las cédulas fiscales auditadas a más tardar a finales de enero, con la información del cierre a mediados de ese mes; se pone la que corresponde en los dos lugares y se deja dicho de dónde salió cada una.';
