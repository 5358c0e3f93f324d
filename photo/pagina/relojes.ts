// Lo que la aplicación hace sola al rato de abrir, y cada tanto: mientras se fotografía no pasa a media escena.

type Reloj = (que: TimerHandler, ms?: number, ...mas: unknown[]) => number;

/** Menos que esto es acomodarse, o contar segundos. */
const RATO = 2000;

/**
 * Los relojes que la página pone al cargar se quedan quietos; la escena que quiera su vuelta la pide. Los que pone después
 * corren como siempre.
 */
export function detenerLosDeFondo(): void {
  const enUnRato: Reloj = window.setTimeout.bind(window);
  const cadaTanto: Reloj = window.setInterval.bind(window);
  // El guion de la página corre antes de este suceso.
  let cargando = true;
  document.addEventListener('DOMContentLoaded', () => {
    cargando = false;
  });
  const sinNada = () => enUnRato(() => {}, 0);
  const soloDespues =
    (poner: Reloj): Reloj =>
    (que, ms, ...mas) =>
      cargando && Number(ms) >= RATO ? sinNada() : poner(que, ms, ...mas);
  Object.assign(window, {
    setTimeout: soloDespues(enUnRato),
    setInterval: soloDespues(cadaTanto),
  });
}
