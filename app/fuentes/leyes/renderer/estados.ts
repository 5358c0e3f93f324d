// De qué estados se quieren las leyes: de todos, o los que se piquen.

import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { pintarOpciones } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import type { EstadoDelPais } from '../comun/estados.ts';
import type { EstadosElegidos } from '../comun/registros.ts';

const CUANTOS = [
  { valor: 'todos', texto: 'Todos los estados' },
  { valor: 'algunos', texto: 'Sólo algunos' },
];
/**
 * Shown on a required chip in place of a way to switch it off, so the locked state comes with its
 * reason.
 */
const VAN_SIEMPRE = 'Lo audita tu despacho: sus leyes van siempre';

/**
 * The nodes built for one host element plus the value last painted there. The click handlers read
 * valor from here when they run, so they work on the current choice.
 */
interface Selector {
  riel: HTMLElement;
  lista: HTMLElement;
  nota: HTMLElement;
  valor: EstadosElegidos;
}

/**
 * Keyed by the host element, so painting the same place again reuses its nodes, and the entry can
 * be collected together with the element.
 */
const selectores = new WeakMap<HTMLElement, Selector>();

function armar(lugar: HTMLElement): Selector {
  const riel = nodo('div', 'segmento');
  riel.role = 'radiogroup';
  riel.ariaLabel = 'Leyes de los estados';
  const suyo = {
    riel,
    lista: nodo('div', 'segmento estados-lista'),
    nota: nodo('p', 'nota'),
    valor: 'todos' as const,
  };
  suyo.lista.role = 'group';
  suyo.lista.ariaLabel = 'Los estados';
  con(lugar, suyo.riel, suyo.lista, suyo.nota);
  selectores.set(lugar, suyo);
  return suyo;
}

/**
 * The verb agrees with the count: one required state gives «es el estado de una empresa», two give
 * «son los estados de empresas». It needs at least one state, which its caller checks.
 */
function notaDe(obligatorios: readonly EstadoDelPais[]): string {
  const de = enumerar(obligatorios.map(({ nombre }) => nombre));
  const son =
    obligatorios.length === 1 ? 'es el estado de una empresa' : 'son los estados de empresas';
  return `Las de ${de} van siempre: ${son} que audita tu despacho.`;
}

export interface ComoPintar {
  valor: EstadosElegidos;
  catalogo: readonly EstadoDelPais[];
  obligatorios?: readonly string[];
  /** Lo que se escogió vale desde el clic, aunque tarde en guardarse. */
  alCambiar(valor: EstadosElegidos): void;
}

export function pintarEstados(lugar: HTMLElement, como: ComoPintar): void {
  const { catalogo, obligatorios = [], alCambiar } = como;
  const suyo = selectores.get(lugar) ?? armar(lugar);
  suyo.valor = como.valor;
  // Repaints before notifying, so the click shows at once and does not wait for the save.
  // Spreading como carries the same catalogue, required states and callback into the repaint.
  const poner = (valor: EstadosElegidos) => {
    pintarEstados(lugar, { ...como, valor });
    alCambiar(valor);
  };
  // Null stands for all the states. An empty array is truthy, so «Sólo algunos» with nothing
  // picked yet still shows the chips.
  const elegidos = suyo.valor === 'todos' ? null : suyo.valor;

  // El riel se arma una vez: lo que haga cada clic se lee de aquí.
  alEscoger.set(suyo.riel, cual => {
    if (cual === 'todos') poner('todos');
    else poner(Array.isArray(suyo.valor) ? suyo.valor : []);
  });
  pintarOpciones(suyo.riel, CUANTOS, elegidos ? 'algunos' : 'todos', cual =>
    alEscoger.get(suyo.riel)!(cual),
  );

  ponerOculto(suyo.lista, !elegidos);
  // The chips are created when their count differs from the catalogue's. Other repaints keep the
  // same buttons, and so the keyboard focus on them.
  if (suyo.lista.childElementCount !== catalogo.length)
    suyo.lista.replaceChildren(
      ...catalogo.map(({ clave, nombre }) => {
        const chip = boton('', nombre);
        chip.dataset.estado = clave;
        return chip;
      }),
    );
  for (const chip of suyo.lista.querySelectorAll('button')) {
    const clave = chip.dataset.estado!;
    const suyas = obligatorios.includes(clave);
    apagar(chip, suyas && { titulo: chip.textContent, estado: VAN_SIEMPRE });
    // A required state looks pressed even when it is absent from valor. It is not added to the
    // list that gets reported.
    chip.ariaPressed = String(suyas || elegidos?.includes(clave) === true);
    chip.onclick = () => {
      // With ['sonora'] stored, clicking colima reports ['sonora', 'colima'], and clicking sonora
      // after that reports ['colima']. A new array is made each time, so the caller's is not
      // altered.
      const antes = suyo.valor === 'todos' ? [] : suyo.valor;
      poner(antes.includes(clave) ? antes.filter(una => una !== clave) : [...antes, clave]);
    };
  }

  // A required key that the catalogue lacks has no name to show, so it is left out of the note.
  const van = catalogo.filter(({ clave }) => obligatorios.includes(clave));
  ponerOculto(suyo.nota, !elegidos || van.length === 0);
  if (van.length > 0) ponerTexto(suyo.nota, notaDe(van));
}

const alEscoger = new WeakMap<HTMLElement, (cual: string) => void>();
