// Una conversación larga se pinta por su final; lo de antes llega por tandas conforme la persona sube,
// sin mover lo que lee. Una plática de meses abre igual de rápido que una de ayer.
import { $, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { porCuadro } from '../../../../cimientos/piezas/renderer/pantalla.ts';
import { enLote } from '../texto/markdown.ts';

/** Los mensajes de cada tanda: caben en un cuadro. */
const TANDA = 12;
/** Las tandas que van juntas en otra: cada caja suelta le cuesta algo a la página en cada cuadro. */
const JUNTAS = 16;
/** Cuántas pantallas van pintadas más arriba de lo que se ve. */
const PANTALLAS = 4;
/** Lo último que se platicó sigue suelto: ahí todavía cambian cosas. */
const SUELTOS = 36;

type Poner = (...nodos: Node[]) => void;

/** Quien oye la página ya conoce lo que ahí se guarda, o lo lee cuando quiera: sólo se le dice lo nuevo. */
function nuevaTanda(clase = 'tanda'): HTMLElement {
  const grupo = nodo('div', clase);
  grupo.ariaLive = 'off';
  return grupo;
}

/** Con su alto apuntado, lejos de la vista no le cuesta nada a la página. */
function medir(grupo: HTMLElement): void {
  // Con el chat escondido no hay alto que apuntar.
  if (!grupo.offsetHeight) return;
  grupo.style.setProperty('--alto', `${grupo.offsetHeight}px`);
  grupo.classList.add('medida');
}

/** Una tabla que se recorre de lado le cuesta algo a la página en cada cuadro, aunque no se vea: lejos, no se recorre. */
export function vigilarLoLejano(): void {
  const alejar = ({ target, skipped }: Event & { skipped?: boolean }) => {
    const grupo = target as HTMLElement;
    if (!grupo.matches('.de-tandas')) return;
    grupo.classList.toggle('lejos', skipped);
    // A lo que no se ve, el navegador no le cambia el estilo hasta que alguien lo lee.
    if (skipped)
      for (const una of grupo.querySelectorAll('.tabla')) void getComputedStyle(una).overflow;
  };
  $('#mensajes')!.addEventListener('contentvisibilityautostatechange', alejar, true);
}

/** Mete en una caja a los que ya quedaron muy arriba, de tantos en tantos. */
function juntar(viejos: readonly HTMLElement[], cuantos: number, clase: string): void {
  const caja = $('#mensajes')!;
  const eleccion = getSelection();
  const seUsa = (uno: HTMLElement) =>
    uno.contains(document.activeElement) ||
    (eleccion?.isCollapsed === false && eleccion.containsNode(uno, true));
  const lejos = caja.scrollTop - caja.clientHeight;
  for (let i = 0; i + cuantos <= viejos.length; i += cuantos) {
    const suyos = viejos.slice(i, i + cuantos);
    const ultimo = suyos.at(-1)!;
    if (ultimo.offsetTop + ultimo.offsetHeight > lejos) return;
    // Entre ellos quedó algo que se usaba: el orden no cambia.
    const seguidos = suyos.every(
      (uno, n) => n === 0 || uno.previousElementSibling === suyos[n - 1],
    );
    if (!seguidos || suyos.some(seUsa)) continue;
    const grupo = nuevaTanda(clase);
    suyos[0]!.before(grupo);
    grupo.append(...suyos);
    medir(grupo);
  }
}

/**
 * Al acabar un turno, lo que se platicó hoy y ya quedó muy arriba también se guarda por tandas: un chat que nadie cierra
 * no se va haciendo lento. Lo que la persona ve, selecciona o tiene enfocado se queda donde está.
 */
export function guardarLoDeArriba(): void {
  if (!$('#mensajes')!.clientHeight) return;
  const los = (cuales: string) => [
    ...$('#mensajes')!.querySelectorAll<HTMLElement>(`:scope > ${cuales}`),
  ];
  juntar(los(':not(.tanda, .espacio-final)').slice(0, -SUELTOS), TANDA, 'tanda');
  juntar(los('.tanda:not(.de-tandas)'), JUNTAS, 'tanda de-tandas');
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
  let juntas: HTMLElement | null = null;

  function tanda() {
    const hasta = faltan;
    faltan = Math.max(0, faltan - TANDA);
    const siguiente = juntas ?? antesDe;
    const orilla = () => siguiente.offsetTop + siguiente.offsetHeight;
    const estaba = orilla();
    const grupo = nuevaTanda();
    enLote(() => {
      for (let i = faltan; i < hasta; i++) pintar(i, (...nodos) => grupo.append(...nodos));
      if (!juntas || juntas.childElementCount === JUNTAS) {
        const llena = juntas;
        juntas = nuevaTanda('tanda de-tandas');
        (llena ?? antesDe).before(juntas);
        if (llena) medir(llena);
      }
      juntas.prepend(grupo);
    });
    medir(grupo);
    // Hasta arriba, el navegador no cuida el lugar: se quedaría viendo lo que acaba de llegar.
    if (caja.scrollTop === 0) caja.scrollTop = orilla() - estaba;
  }
  const seguir = porCuadro(() => {
    if (faltan === 0 || !antesDe.isConnected) {
      caja.removeEventListener('scroll', seguir);
      alVerse.disconnect();
    } else if (caja.clientHeight && caja.scrollTop <= PANTALLAS * caja.clientHeight) {
      tanda();
      seguir();
    }
  });
  // Escondido siempre está hasta arriba, y se pintaría entero: sigue cuando se vea.
  const alVerse = new ResizeObserver(seguir);

  pintarElResto = () => {
    while (faltan > 0 && antesDe.isConnected) tanda();
  };
  if (faltan === 0) return;
  tanda();
  caja.addEventListener('scroll', seguir, { passive: true });
  alVerse.observe(caja);
  seguir();
}
