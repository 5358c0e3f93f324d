// Un botón que espera su respuesta no toma otro clic.
//
//   const yaContesto = enEspera(guardar);
//   const dicho = await varemo.guardar(pedido);
//   yaContesto();

export function enEspera(boton: HTMLButtonElement): () => void {
  boton.disabled = true;
  return () => {
    boton.disabled = false;
  };
}
