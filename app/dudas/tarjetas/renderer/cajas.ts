// Las dos cajas de una tarjeta: la de escribir y la del nombre de quien contesta.
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { traer } from '../../../cimientos/piezas/renderer/desplazar.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';

export interface Caja<C extends HTMLInputElement | HTMLTextAreaElement> {
  caja: HTMLElement;
  campo: C;
  manda: HTMLButtonElement;
  /** Lo que pregunta y lo que explica van arriba del campo. */
  abrir(como: { letrero: string; pregunta?: string; explica?: string }): void;
}

export function cajaDe<C extends HTMLInputElement | HTMLTextAreaElement>(
  campo: C,
  rotulo: string,
  { alMandar, alCancelar }: { alMandar: () => void; alCancelar: () => void },
): Caja<C> {
  const manda = boton('boton-acento', rotulo, alMandar);
  const [titulo, sobre] = [nodo('strong', 'pregunta-sobre'), nodo('p', 'pregunta-sobre')];
  campo.classList.add('campo', 'porque-campo');
  campo.addEventListener('keydown', suceso => {
    const tecla = suceso as KeyboardEvent;
    if (tecla.key !== 'Enter' || tecla.shiftKey || tecla.isComposing) return;
    tecla.preventDefault();
    manda.click();
  });
  const acciones = con(
    nodo('div', 'hoja-acciones'),
    boton('boton-texto', 'Cancelar', alCancelar),
    manda,
  );
  // Crece con lo que se escribe, y bajo la orilla del chat el botón queda tapado por la flecha que lleva al final.
  campo.addEventListener('input', () => {
    if (document.activeElement === campo) traer(acciones);
  });
  const caja = con(nodo('div', 'pregunta-caja'), titulo, sobre, campo, acciones);
  caja.hidden = true;
  return {
    caja,
    campo,
    manda,
    abrir({ letrero, pregunta = '', explica = '' }) {
      titulo.textContent = pregunta;
      sobre.textContent = explica;
      campo.placeholder = letrero;
      campo.ariaLabel = letrero;
      ponerOculto(caja, false);
    },
  };
}

/** El cursor en el campo, y la caja a la vista sin mover de más. */
export function escribirEn(
  { caja, campo }: Caja<HTMLInputElement | HTMLTextAreaElement>,
  cual: HTMLElement = campo,
): void {
  cual.focus({ preventScroll: true });
  traer(caja);
}
