// Un botón que espera su respuesta no toma otro clic. Apagado suelta el foco: al acabar vuelve a él, para
// quien sigue con el teclado.
//
//   const yaContesto = enEspera(guardar);
//   const dicho = await varemo.guardar(pedido);
//   yaContesto();

export function enEspera(boton: HTMLButtonElement): () => void {
  const conFoco = document.activeElement === boton;
  boton.disabled = true;
  return () => {
    boton.disabled = false;
    if (conFoco && document.activeElement === document.body) boton.focus({ preventScroll: true });
  };
}
