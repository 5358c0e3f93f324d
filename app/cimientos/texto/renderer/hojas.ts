// Los párrafos largos de las hojas se cortan solos cuando una se abre o cambia.

type Cortar = (hoja: HTMLElement) => void;

/** Lo que se espera a que la hoja acabe de pintarse: un solo corte para toda una ráfaga. */
const ESPERA = 120;

const hojas = () => document.querySelectorAll<HTMLElement>('.hoja-fondo');

function vigilarHoja(hoja: HTMLElement, cortar: Cortar): void {
  let pendiente = false;
  const contenido = new MutationObserver(pedir);
  const observar = () => contenido.observe(hoja, { subtree: true, childList: true });

  function pedir(): void {
    if (pendiente || !hoja.checkVisibility()) return;
    pendiente = true;
    setTimeout(() => requestAnimationFrame(hacer), ESPERA);
  }

  function hacer(): void {
    pendiente = false;
    if (!hoja.checkVisibility()) return;
    contenido.disconnect();
    try {
      cortar(hoja);
    } finally {
      // Después de que las reglas de texto pasen por lo cortado, que tampoco cuenta como cambio.
      queueMicrotask(observar);
    }
  }

  observar();
  new MutationObserver(pedir).observe(hoja, { attributeFilter: ['hidden'] });
}

/** Cuida todas las hojas que trae la página. */
export function vigilarHojas(cortar: Cortar): void {
  for (const hoja of hojas()) vigilarHoja(hoja, cortar);
}

/** Corta ya, sin esperar, las hojas abiertas. */
export function cortarHojas(cortar: Cortar): void {
  for (const hoja of hojas()) if (hoja.checkVisibility()) cortar(hoja);
}
