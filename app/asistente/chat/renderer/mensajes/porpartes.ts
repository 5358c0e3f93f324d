// Una conversación larga se pinta por su final; lo de antes llega por tandas conforme la persona sube,
// sin mover lo que lee. Una plática de meses abre igual de rápido que una de ayer.
import { $, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { porCuadro } from '../../../../cimientos/piezas/renderer/pantalla.ts';
import { enLote } from '../texto/markdown.ts';

/** Los mensajes de cada tanda: caben en un cuadro. */
const TANDA = 12;
/** Cuántas pantallas van pintadas más arriba de lo que se ve. */
const PANTALLAS = 4;
/** Lo último que se platicó sigue suelto: ahí todavía cambian cosas. */
const SUELTOS = 36;

type Poner = (...nodos: Node[]) => void;

/** Con su alto apuntado, lejos de la vista no le cuesta nada a la página. */
function medir(grupo: HTMLElement): void {
  grupo.style.setProperty('--alto', `${grupo.offsetHeight}px`);
  grupo.classList.add('medida');
}

/**
 * Al acabar un turno, lo que se platicó hoy y ya quedó muy arriba también se guarda por tandas: un chat que nadie cierra
 * no se va haciendo lento. Lo que la persona ve, selecciona o tiene enfocado se queda donde está.
 */
export function guardarLoDeArriba(): void {
  const caja = $('#mensajes')!;
  const sueltos = [...caja.children].filter(uno => !uno.matches('.tanda, .espacio-final'));
  const viejos = sueltos.slice(0, -SUELTOS) as HTMLElement[];
  const eleccion = getSelection();
  const seUsa = (uno: HTMLElement) =>
    uno.contains(document.activeElement) ||
    (eleccion?.isCollapsed === false && eleccion.containsNode(uno, true));
  const lejos = caja.scrollTop - caja.clientHeight;
  for (let i = 0; i + TANDA <= viejos.length; i += TANDA) {
    const suyos = viejos.slice(i, i + TANDA);
    const ultimo = suyos.at(-1)!;
    if (ultimo.offsetTop + ultimo.offsetHeight > lejos) return;
    if (suyos.some(seUsa)) continue;
    const grupo = nodo('div', 'tanda');
    suyos[0]!.before(grupo);
    grupo.append(...suyos);
    medir(grupo);
  }
}

/** Pinta de una vez lo que falte de la conversación. */
let pintarElResto = () => {};

/** Con Ctrl+F se busca en lo que está pintado: antes de que abra, está todo. */
export function iniciarBusqueda(): void {
  document.addEventListener('keydown', e => {
    if ((e.ctrlKey || e.metaKey) && !e.altKey && e.key.toLowerCase() === 'f') pintarElResto();
  });
}

/** `pintar` entrega a `poner` lo que sale del mensaje `i`; todo queda antes de `antesDe`. */
export function pintarPorPartes(
  cuantos: number,
  pintar: (i: number, poner: Poner) => void,
  antesDe: HTMLElement,
): void {
  const caja = $('#mensajes')!;
  let faltan = cuantos;
  let primero = antesDe;

  function tanda() {
    const hasta = faltan;
    faltan = Math.max(0, faltan - TANDA);
    const siguiente = primero;
    const estaba = siguiente.offsetTop;
    const grupo = nodo('div', 'tanda');
    enLote(() => {
      for (let i = faltan; i < hasta; i++) pintar(i, (...nodos) => grupo.append(...nodos));
      siguiente.before(grupo);
    });
    primero = grupo;
    medir(grupo);
    // Hasta arriba, el navegador no cuida el lugar: se quedaría viendo lo que acaba de llegar.
    if (caja.scrollTop === 0) caja.scrollTop = siguiente.offsetTop - estaba;
  }
  const seguir = porCuadro(() => {
    if (faltan === 0 || !antesDe.isConnected) caja.removeEventListener('scroll', seguir);
    else if (caja.scrollTop <= PANTALLAS * caja.clientHeight) {
      tanda();
      seguir();
    }
  });

  pintarElResto = () => {
    while (faltan > 0 && antesDe.isConnected) tanda();
  };
  if (faltan === 0) return;
  tanda();
  caja.addEventListener('scroll', seguir, { passive: true });
  seguir();
}
