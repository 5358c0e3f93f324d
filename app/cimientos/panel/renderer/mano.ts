// La mano de quien va a picar algo del panel: mientras lleva el ratón, los renglones no se le mueven.

/** Entre que llega al botón y lo oprime. */
const UN_MOMENTO = 250;
const LO_MAS = 1000;

let seMovio = Number.NEGATIVE_INFINITY;

/** Las hojas también enseñan lo del panel: lo que corre ahora, lo que falta contestar. */
const DONDE = '#visor, .hoja-fondo';

export function seguirLaMano(): void {
  const al = (suceso: string, cuando: () => number) => {
    const anotar = ({ target }: Event) => {
      if ((target as Element).closest(DONDE)) seMovio = cuando();
    };
    document.addEventListener(suceso, anotar, true);
  };
  al('pointermove', () => performance.now());
  // Con el botón oprimido tampoco, por más que tarde en soltarlo.
  al('pointerdown', () => performance.now() + LO_MAS);
  // Ya picó lo que quería.
  al('click', () => Number.NEGATIVE_INFINITY);
}

/** Corre `f` en cuanto la mano se queda quieta o pica algo: ahora mismo, si no va a ninguna parte. */
export function conLaManoQuieta(f: () => void, hasta = performance.now() + LO_MAS): void {
  const ahora = performance.now();
  if (ahora - seMovio > UN_MOMENTO || ahora > hasta) f();
  else setTimeout(conLaManoQuieta, 50, f, hasta);
}
