// La raya que parpadea donde se escribe hace pintar la ventana dos veces por segundo, todo el día. Cuando la persona deja de
// teclear un rato, se queda fija.

const UN_RATO = 10_000;
const QUIETA = 'data-raya-quieta';

export function montarRaya(): void {
  let fija: Element | null = null;
  let reloj: ReturnType<typeof setTimeout>;
  const seguir = () => {
    fija?.removeAttribute(QUIETA);
    fija = null;
    clearTimeout(reloj);
    reloj = setTimeout(() => {
      fija = document.activeElement?.closest('input, textarea') ?? null;
      fija?.setAttribute(QUIETA, '');
    }, UN_RATO);
  };
  for (const algo of ['keydown', 'pointerdown', 'focusin'])
    document.addEventListener(algo, seguir, true);
  seguir();
}
