// Las formas cortas que se abren en su lugar, cada una con su botón; en una misma parte, una a la vez.
//
//   const abre = deUnaEnUna();
//   con(fila, abre('Anotar un curso', forma), forma);
//
// Un botón «Cancelar» es uno de tipo `reset`.
import { ponerTexto } from '../comunes.ts';
import { traer } from '../desplazar.ts';
import { boton, con, nodo } from '../nodo.ts';
import { enDosCuadros } from '../pregunta/acomodo.ts';
import { nadaTieneElFoco } from '../teclado/lugar.ts';

export function deUnaEnUna() {
  let cerrarLaAbierta = () => {};
  return (texto: string, forma: HTMLFormElement): HTMLButtonElement => {
    const abre = boton('boton-texto', texto, () => {
      const estaba = !forma.hidden;
      cerrarLaAbierta();
      if (estaba) return;
      poner(true);
      cerrarLaAbierta = cerrar;
      forma.querySelector<HTMLElement>('input, textarea')?.focus();
    });
    const poner = (abierta: boolean) => {
      forma.hidden = !abierta;
      abre.ariaExpanded = String(abierta);
    };
    const cerrar = () => poner(false);
    cerrar();
    forma.addEventListener('reset', () => {
      cerrar();
      abre.focus();
    });
    return abre;
  };
}

/**
 * Lo que se anotó hizo su renglón otra vez: quien lo anotó sigue en él, en el botón que abre su forma, y lo ve. El
 * renglón lleva su `data-clave`.
 */
export function seguirEn(parte: HTMLElement, clave: string): void {
  const suyo = parte.querySelector<HTMLElement>(`[data-clave="${CSS.escape(clave)}"]`);
  if (!suyo || !nadaTieneElFoco()) return;
  suyo.querySelector<HTMLElement>('[aria-expanded]')?.focus({ preventScroll: true });
  // Sin su forma, o en otro lugar de la lista, quedó lejos. La pregunta que se cierra deja la página donde estaba: esto va después.
  enDosCuadros(() => traer(suyo));
}

export interface Mensaje {
  renglon: HTMLElement;
  decir: (frase: string, esError?: boolean) => void;
  /** Lo dice y lo trae a la vista: la forma que se cerró lo dejó lejos. */
  avisar: (frase: string) => void;
}

/** Donde una forma dice qué le falta o cómo le fue; vacío no ocupa lugar. */
export function mensajeDeForma(): Mensaje {
  const renglon = nodo('p', 'mensaje-campo');
  renglon.role = 'status';
  const decir = (frase: string, esError = false) => {
    ponerTexto(renglon, frase);
    renglon.classList.toggle('es-error', esError);
    // Lo que dice no saca de la vista al botón que se acaba de picar, ni mueve después lo que se va a picar.
    const pie = renglon.closest('.hoja-acciones, .bloque-botones') ?? renglon;
    if (esError && frase) pie.scrollIntoView({ block: 'nearest', behavior: 'instant' });
  };
  return {
    renglon,
    decir,
    avisar(frase) {
      decir(frase);
      // La pregunta que se cierra deja la página donde estaba: esto va después.
      enDosCuadros(() => renglon.scrollIntoView({ block: 'center' }));
    },
  };
}

/** Corre cada vez que en una forma se escribe o se escoge algo. */
export function alLlenar(forma: HTMLElement, f: () => unknown): void {
  forma.addEventListener('input', f);
  forma.addEventListener('click', ({ target }) => {
    if ((target as Element).closest('[role="radio"]')) f();
  });
}

/**
 * Lo que ya va en camino no se cambia: lo que se escribiera mientras se iría con la forma, y la pantalla diría otra cosa de lo
 * que quedó. Contesta cómo se suelta. Sus botones de abajo siguen: con ellos se cierra.
 */
export function sinCambios(forma: HTMLElement): () => void {
  const todo = forma.querySelectorAll<HTMLElement>('input, textarea, select, button');
  const suyos = [...todo].filter(
    uno => !uno.closest('.hoja-acciones, [inert]') && !uno.matches('[readonly]'),
  );
  // Una caja conserva el foco de quien escribía.
  const poner = (quieta: boolean) => {
    for (const uno of suyos)
      if (uno.matches('input:not([type=checkbox]), textarea'))
        (uno as HTMLInputElement).readOnly = quieta;
      else uno.inert = quieta;
  };
  poner(true);
  return () => poner(false);
}

/** Lo que presenta a un campo o a un riel de opciones. */
export const rotulo = (texto: string): HTMLElement =>
  con(nodo('p', 'rotulo-forma'), nodo('strong', '', texto));

export function campoTexto(lugar: string, etiqueta: string, largo = 300): HTMLInputElement {
  const campo = nodo('input', 'campo');
  campo.placeholder = lugar;
  campo.ariaLabel = etiqueta;
  campo.maxLength = largo;
  campo.autocomplete = 'off';
  return campo;
}
