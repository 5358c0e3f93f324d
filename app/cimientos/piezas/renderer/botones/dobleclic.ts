// El segundo clic de un doble clic no vuelve a oprimir el botón, ni Enter por seguir apretado: nada se manda
// dos veces ni se cierra al abrirlo, y el foco se queda donde lo dejó el primero. Con dos Enter seguidos es igual:
// el segundo no oprime lo que abrió el primero, que todavía nadie ha leído.

import { enPantalla } from '../pantalla.ts';
import { seLeRegreso } from '../teclado/lugar.ts';

/** Los controles hechos para oprimirse seguido: ahí cuenta cada clic. */
export const SE_REPITE = '.stepper, .hora-pasos, .cal-paso, [data-repite]';

/** Los clics que hace la página misma traen la cuenta en 0 y siempre pasan. */
export function sobra(clic: MouseEvent): boolean {
  const boton = clic.detail >= 2 && (clic.target as Element).closest('button, summary');
  return !!boton && !boton.closest(SE_REPITE);
}

/** Lo que se tarda en leer una pregunta corta. */
const LEERLA = 1200;
let pico = { x: 0, y: 0, cuando: Number.NEGATIVE_INFINITY, en: null as Element | null };

/**
 * Una pregunta puede abrirse con su botón justo donde se picó: sin mover el ratón, otro clic enseguida no la contesta, que
 * nadie la ha leído. Quien ya picaba dentro de ella la lee: contesta sus puntos uno tras otro, recorriéndola con la rueda.
 */
function sinLeer({ detail, clientX: x, clientY: y, target }: MouseEvent): boolean {
  if (detail === 0) return false;
  const [cuando, en] = [performance.now(), (target as Element).closest('button')];
  const aquiMismo = Math.abs(x - pico.x) + Math.abs(y - pico.y) <= 2;
  const ya = aquiMismo && en !== pico.en && cuando - pico.cuando < LEERLA;
  const pregunta = ya && en?.closest('.pregunta-quita');
  if (pregunta && !pregunta.contains(pico.en)) return true;
  pico = { x, y, cuando, en };
  return false;
}

/** Quien dejó el dedo en Enter no contesta lo que salió después. En una caja de un renglón, manda su forma. */
const sigueApretada = ({ key, repeat, target }: KeyboardEvent) =>
  repeat &&
  key === 'Enter' &&
  (target as Element).matches('button, input') &&
  !(target as Element).closest(SE_REPITE);

/** Lo que separa a lo más dos Enter que se dan como un doble clic. */
const SEGUIDOS_MS = 500;
const OPRIME = ['Enter', ' '];

/** Cuándo se oprimió un botón con el teclado, y cuáles se veían. Con otra tecla, el ratón u otra ventana, la persona ya siguió. */
let oprimio: { cuando: number; seVeian: ReadonlySet<Element> } | null = null;

const seVen = () => new Set([...document.querySelectorAll('button, summary')].filter(enPantalla));

/** Es el segundo de dos seguidos, y oprimiría lo que abrió el primero. Quien contesta uno tras otro sigue. */
function vaDeMas({ key, repeat, target, timeStamp }: KeyboardEvent): boolean {
  if (repeat) return false;
  const antes = oprimio;
  const boton = OPRIME.includes(key) ? (target as Element).closest('button, summary') : null;
  const seguido = boton && antes && timeStamp - antes.cuando <= SEGUIDOS_MS;
  if (seguido && !antes.seVeian.has(boton) && !seLeRegreso(boton) && !boton.closest(SE_REPITE))
    return true;
  oprimio = boton && { cuando: timeStamp, seVeian: seVen() };
  return false;
}

export function montar(documento: Document = document): void {
  // Escape cierra una sola cosa aunque siga apretada. En la ventana, que la oye antes que todos.
  documento.defaultView!.addEventListener(
    'keydown',
    tecla => {
      if (tecla.key !== 'Escape' || !tecla.repeat) return;
      tecla.preventDefault();
      tecla.stopImmediatePropagation();
    },
    true,
  );
  documento.addEventListener(
    'keydown',
    tecla => (sigueApretada(tecla) || vaDeMas(tecla)) && tecla.preventDefault(),
    true,
  );
  const siguio = () => {
    oprimio = null;
  };
  documento.addEventListener('pointerdown', siguio, true);
  documento.defaultView!.addEventListener('blur', siguio);
  documento.addEventListener('mousedown', clic => sobra(clic) && clic.preventDefault(), true);
  documento.addEventListener(
    'click',
    clic => {
      if (!sobra(clic) && !sinLeer(clic)) return;
      clic.preventDefault();
      clic.stopImmediatePropagation();
    },
    true,
  );
}
