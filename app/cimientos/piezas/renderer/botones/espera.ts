// Un botón que espera su respuesta no toma otro clic.
//
//   const yaContesto = enEspera(guardar);
//   const dicho = await varemo.guardar(pedido);
//   yaContesto();
import { boton } from '../nodo.ts';

/** Los que esperan, cada uno con la petición por la que espera. */
const esperan = new Map<HTMLButtonElement, symbol>();

export function enEspera(suyo: HTMLButtonElement): () => void {
  const mia = Symbol('espera');
  esperan.set(suyo, mia);
  suyo.disabled = true;
  return () => {
    if (esperan.get(suyo) !== mia) return;
    esperan.delete(suyo);
    suyo.disabled = false;
  };
}

/** Ahí ya se ve otra auditoría: lo que espera la de antes no apaga los botones de ésta. */
export function soltarEsperas(caja: HTMLElement): void {
  for (const suyo of [...esperan.keys()])
    if (caja.contains(suyo)) {
      esperan.delete(suyo);
      suyo.disabled = false;
    }
}

/** Al picarlo arma algo, como un Word: hasta que acaba no empieza otro. */
export const armaAlPicar = (suyo: HTMLButtonElement, armar: () => Promise<unknown>): void =>
  suyo.addEventListener('click', async () => {
    const yaAcabo = enEspera(suyo);
    await armar().finally(yaAcabo);
  });

export function botonQueArma(
  clase: string,
  texto: string,
  armar: () => Promise<unknown>,
): HTMLButtonElement {
  const suyo = boton(clase, texto);
  armaAlPicar(suyo, armar);
  return suyo;
}
