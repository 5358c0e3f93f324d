// Un botón que espera su respuesta no toma otro clic.
//
//   const yaContesto = enEspera(guardar);
//   const dicho = await varemo.guardar(pedido);
//   yaContesto();
import { boton } from '../nodo.ts';

export function enEspera(suyo: HTMLButtonElement): () => void {
  suyo.disabled = true;
  return () => {
    suyo.disabled = false;
  };
}

/** Uno que arma algo, como un Word: hasta que acaba no empieza otro. */
export function botonQueArma(
  clase: string,
  texto: string,
  armar: () => Promise<unknown>,
): HTMLButtonElement {
  const suyo = boton(clase, texto, async () => {
    const yaAcabo = enEspera(suyo);
    await armar().finally(yaAcabo);
  });
  return suyo;
}
