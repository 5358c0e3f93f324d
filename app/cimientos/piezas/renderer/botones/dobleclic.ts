// El segundo clic de un doble clic no vuelve a oprimir el botón, ni Enter por seguir apretado: nada se manda
// dos veces ni se cierra al abrirlo, y el foco se queda donde lo dejó el primero.

/** Los controles hechos para oprimirse seguido: ahí cuenta cada clic. */
export const SE_REPITE = '.stepper, .hora-pasos, .cal-paso, [data-repite]';

/** Los clics que hace la página misma traen la cuenta en 0 y siempre pasan. */
export function sobra(clic: MouseEvent): boolean {
  const boton = clic.detail >= 2 && (clic.target as Element).closest('button, summary');
  return !!boton && !boton.closest(SE_REPITE);
}

/** Quien dejó el dedo en Enter no contesta lo que salió después. En una caja de un renglón, manda su forma. */
const sigueApretada = ({ key, repeat, target }: KeyboardEvent) =>
  repeat &&
  key === 'Enter' &&
  (target as Element).matches('button, input') &&
  !(target as Element).closest(SE_REPITE);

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
    tecla => sigueApretada(tecla) && tecla.preventDefault(),
    true,
  );
  documento.addEventListener('mousedown', clic => sobra(clic) && clic.preventDefault(), true);
  documento.addEventListener(
    'click',
    clic => {
      if (!sobra(clic)) return;
      clic.preventDefault();
      clic.stopImmediatePropagation();
    },
    true,
  );
}
