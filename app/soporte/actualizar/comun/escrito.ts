/**
 * Lo que se le pregunta a la página: si en la pantalla hay algo que la persona no ha mandado, y que al abrir otra vez
 * no hallaría donde lo dejó. Lo del chat y lo de sus tarjetas sí, y puede quedarse a medias por días; un alta se guarda,
 * pero quien la llena hallaría otra pantalla.
 */
export const HAY_ALGO_ESCRITO = `[
  ...document.querySelectorAll(
    '#alta-empresa, textarea:not(#entrada-chat, .pregunta[data-id] textarea, :read-only)',
  ),
].some(caja => caja.value.trim() && caja.value !== caja.defaultValue && caja.checkVisibility())`;
