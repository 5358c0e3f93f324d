/**
 * Lo que se le pregunta a la página: si en la pantalla hay algo que la persona no ha mandado, y que al cerrarse se
 * perdería. Lo del chat se guarda solo; un alta a medias también, pero quien la llena hallaría otra pantalla.
 */
export const HAY_ALGO_ESCRITO = `[
  ...document.querySelectorAll('#alta-empresa, textarea:not(#entrada-chat, :read-only)'),
].some(caja => caja.value.trim() && caja.value !== caja.defaultValue && caja.checkVisibility())`;
