// La pregunta de las leyes, la primera vez: si también va la jurisprudencia, y de qué estados.

import { alEntrarEn } from '../../../cimientos/marco/renderer/vistas.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { entrada } from '../../../compu/entrada/renderer/estado.ts';
import { regresarALaGuia, seguir } from '../../../compu/entrada/renderer/seguir.ts';
import type { Eleccion, EstadosElegidos } from '../comun/registros.ts';
import { leyes } from './actuales.ts';
import { pintarEstados } from './estados.ts';
import { pintarLeyes } from './hoja.ts';

const OPCIONES: readonly { valor: Eleccion; titulo: string; detalle: string; marca?: string }[] = [
  {
    valor: 'fiscal',
    titulo: 'Las fiscales y laborales',
    detalle:
      'Las federales y las de los estados, la RMF y el DOF · unos 620 MB con todos los estados',
    marca: 'Recomendado',
  },
  {
    valor: 'completo',
    titulo: 'También la jurisprudencia',
    detalle: 'Además, la Gaceta de la SCJN · unos 1.2 GB',
  },
];

/**
 * The answers so far, shared by the cards, the state picker and continuar. They are changed in
 * place and reach the saved settings when the person continues.
 */
export const primera: { eleccion: Eleccion; estados: EstadosElegidos } = {
  eleccion: 'fiscal',
  estados: 'todos',
};

export function pintarOpcionesLeyes(): void {
  const caja = $('#leyes-opciones')!;
  // The cards are created once. Later calls just update which one is checked, so the listeners are
  // not duplicated and the focus is kept.
  if (caja.childElementCount === 0)
    for (const { valor, titulo, detalle, marca } of OPCIONES) {
      const tarjeta = con(
        nodo('button', 'leyes-opcion press'),
        con(nodo('span', 'leyes-opcion-titulo'), titulo, marca && nodo('span', 'pastilla', marca)),
        nodo('span', 'nota', detalle),
      );
      tarjeta.role = 'radio';
      tarjeta.dataset.valor = valor;
      tarjeta.addEventListener('click', () => escoger(valor));
      tarjeta.addEventListener('keydown', e => {
        // Any arrow key moves to the other card, which works because there are exactly two. The
        // default is stopped so the page does not scroll.
        if (!/^Arrow/.test(e.key)) return;
        e.preventDefault();
        escoger(primera.eleccion === 'fiscal' ? 'completo' : 'fiscal');
        // Has to come after escoger, which repaints aria-checked, so the focus lands on the newly
        // chosen card.
        caja.querySelector<HTMLElement>('[aria-checked="true"]')?.focus();
      });
      caja.append(tarjeta);
    }
  for (const tarjeta of caja.querySelectorAll<HTMLElement>('[role="radio"]')) {
    const suya = tarjeta.dataset.valor === primera.eleccion;
    tarjeta.ariaChecked = String(suya);
    // Only the chosen card can be reached with Tab, as in a native radio group; the arrows move
    // between them.
    tarjeta.tabIndex = suya ? 0 : -1;
  }
  pintarEstados($('#leyes-estados-primera')!, {
    valor: primera.estados,
    catalogo: leyes.actuales?.catalogo ?? [],
    // Kept in memory with no save. pintarEstados has already repainted itself by the time it calls
    // this.
    alCambiar(estados) {
      primera.estados = estados;
    },
  });
}

function escoger(eleccion: Eleccion): void {
  primera.eleccion = eleccion;
  pintarOpcionesLeyes();
}

async function continuar(): Promise<void> {
  const suyo = $<HTMLButtonElement>('#leyes-continuar')!;
  const decir = (frase: string) => ponerTexto($('#leyes-mensaje')!, frase);
  // Stops a second click from saving twice. The finally enables the button again on success and on
  // failure.
  suyo.disabled = true;
  decir('');
  try {
    // Sends a copy, so later changes to primera do not touch the request, and paints the reply
    // before moving on.
    pintarLeyes(await varemo.guardarLeyes({ ...primera }));
  } catch {
    // Returns before the navigation below, so after a failed save the person stays here with the
    // answers intact.
    return decir('No se pudo guardar: revisa que tu compu tenga espacio e intenta otra vez.');
  } finally {
    suyo.disabled = false;
  }
  if (entrada.volverAGuia) regresarALaGuia();
  else await seguir();
}

/** La persona todavía no dice de qué estado son las leyes que usa. */
export async function faltanLeyes(): Promise<boolean> {
  // A failure is not caught here: it reaches the caller, which must not take it for an answer.
  const dichas = await varemo.leyes();
  pintarLeyes(dichas);
  return dichas.eleccion === null;
}

export function iniciarVistaLeyes(): void {
  $('#leyes-continuar')!.addEventListener('click', continuar);
  alEntrarEn('leyes', () => $('#vista-leyes-titulo')!.focus({ preventScroll: true }));
  // A quien da de alta antes de que se le pregunte le tocan las recomendadas.
  alEntrarEn('alta', () => {
    // Strictly null means the state is known and nobody has chosen. While no state has loaded the
    // expression is undefined and nothing is saved, so a choice made earlier is not overwritten.
    if (leyes.actuales?.eleccion === null)
      void varemo
        .guardarLeyes({ eleccion: 'fiscal', estados: 'todos' })
        .then(pintarLeyes, () => {});
  });
}
