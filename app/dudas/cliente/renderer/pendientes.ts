// «Lo que esperan los pendientes»: la carta para el cliente que sale de los pendientes del encargado.

import { textoMes } from '../../../agenda/visitas/comun/ver.ts';
import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { decirAqui } from '../../../cimientos/panel/renderer/aqui.ts';
import { enEsta } from '../../../cimientos/panel/renderer/en_esta.ts';
import { enWord } from '../../../cimientos/panel/renderer/en_word.ts';
import { alDejarDeVer, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { botonQueArma } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  comoFunciona,
  plegarApartado,
  ponerCuenta,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { CartaDePendientes } from '../../pendientes/comun/panel.ts';
import { filaCorta } from '../../pendientes/renderer/corta.ts';
import { copiarCarta, desplegarCarta, ponerCarta } from './carta.ts';

/**
 * Goes with PEDIDO in the same request: this is the short wording passed as `visible`, while the
 * detailed instructions travel as `pedido`.
 */
const VISIBLE =
  'Escribe cómo pedirle al cliente lo que esperan los pendientes que todavía no lo dicen.';
/**
 * The commands and the `para_el_cliente` field are named literally inside this text, so renaming
 * any of them means changing it here too.
 */
const PEDIDO =
  'Hay pendientes para el encargado que esperan algo del cliente y todavía no dicen cómo pedírselo: `pendientes.py cliente` te dice cuáles. Ponlo en palabras del cliente con `pendientes.py actualizar` y su `para_el_cliente`: el área y lo que se pide, en español llano, sin palabras de Varemo, sin el número del pendiente y sin la recomendación ni el fundamento.';
const NADA = 'Todavía no hay nada listo para pedirle al cliente.';
/**
 * `cuales` and `cadaUno` share this limit so that the ids come out in one place or the other: five
 * go in the sentence, while six leave the sentence without ids and get their own fold.
 */
const CABEN = 5;

const cuales = (ids: readonly string[]) => (ids.length <= CABEN ? ` (${ids.join(', ')})` : '');

/** Los que no caben en la frase, cada uno con su renglón que lo abre. */
function cadaUno(ids: readonly string[]): HTMLElement | null {
  if (ids.length <= CABEN) return null;
  // The rows follow the order of the open items, not that of `ids`, and an id that is not among
  // the open ones gets no row.
  const suyos = visor?.pendientes?.abiertas.filter(({ id }) => ids.includes(id)) ?? [];
  return comoFunciona([con(nodo('div', 'filas'), ...suyos.map(filaCorta))], 'Cuáles');
}

/**
 * The sentence gives the full count even when the ids move to the fold. With P11 alone it ends in
 * “cómo pedírselo (P11).” and no fold is added.
 */
function sinTexto(ids: readonly string[]): HTMLElement {
  const n = ids.length;
  const que =
    n === 1
      ? 'Un pendiente espera algo del cliente y todavía no dice cómo pedírselo'
      : `${n} pendientes esperan algo del cliente y todavía no dicen cómo pedírselo`;
  const caja = nodo('div', 'fila-lista fila-papel');
  caja.id = 'cliente-sin-texto';
  return con(
    caja,
    nodo('p', 'nota', `${que}${cuales(ids)}.`),
    cadaUno(ids),
    con(
      nodo('div', 'bloque-botones'),
      // Mientras los escribe van saliendo de aquí: los que quedan ya están pedidos.
      botonPedir('Pedírselo al asistente', 'cliente-pedir', {
        pedido: PEDIDO,
        visible: VISIBLE,
        pregunta: 'clientePedir',
      }),
    ),
  );
}

/**
 * With P12 alone and a cut in September 2026 it reads “Un pendiente es de después del corte de la
 * visita abierta (septiembre de 2026): se pide en la visita final (P12).” Without `hasta` the
 * month and its parentheses are left out.
 */
function deDespues({ despues, hasta }: CartaDePendientes): HTMLElement {
  const n = despues.length;
  const que = n === 1 ? 'Un pendiente es' : `${n} pendientes son`;
  const cuando = hasta ? ` (${textoMes(hasta)})` : '';
  const luego = n === 1 ? 'se pide' : 'se piden';
  const nota = nodo(
    'p',
    'nota',
    `${que} de después del corte de la visita abierta${cuando}: ${luego} en la visita final${cuales(despues)}.`,
  );
  nota.id = 'cliente-despues';
  return con(nodo('div'), nota, cadaUno(despues));
}

/**
 * Last state that `abrirSiEstaSola` applied, not whether the fold is open right now: the person
 * may have moved it since.
 */
let abiertaSola = false;

/** Sin nada más que leer en la sección, la carta está abierta de una vez. */
function abrirSiEstaSola(sola: boolean): void {
  // A repaint with the same answer leaves the fold alone; otherwise each repaint would undo what
  // the person opened or closed by hand.
  if (sola === abiertaSola) return;
  abiertaSola = sola;
  plegarApartado($('#esperan-pendientes')!, sola);
}

/** `sola`: todavía no hay un plan de lo que se le pide. */
export function pintarCartaDePendientes(carta: CartaDePendientes | null, sola: boolean): void {
  const { total = 0, markdown = '' } = carta ?? {};
  // `total` counts what is ready to ask for. The section also shows with a total of 0 when some
  // item lacks its wording or belongs to a later visit, because the notices below still have
  // something to say.
  const hay = total > 0 || Boolean(carta?.sinTexto.length || carta?.despues.length);
  ponerOculto($('#esperan-pendientes')!, !hay);
  ponerCuenta($('#cuenta-esperan-pendientes'), total);
  const hoja = $('#pendientes-carta')!;
  // The empty notice is painted in the same sheet as the letter. The `vacia` class and the hidden
  // buttons hang on the same zero total, so there is no button to copy or export that sentence.
  ponerCarta(hoja, total > 0 ? markdown : NADA, 'carta-pendientes');
  hoja.classList.toggle('vacia', total === 0);
  ponerOculto($('#pendientes-carta-botones')!, total === 0);
  abrirSiEstaSola(hay && sola);
  const avisos = $('#pendientes-cliente-avisos')!;
  // Two possible notices, each with a stable key, and one without ids is dropped before painting.
  const suyos = [
    { clave: 'sin-texto', dice: carta?.sinTexto ?? [] },
    { clave: 'despues', dice: carta?.despues ?? [] },
  ].filter(({ dice }) => dice.length > 0);
  // A `despues` row exists here when its list has ids, and those come from `carta`, so `carta`
  // cannot be null at that point.
  ponerFilas(avisos, suyos, {
    clave: ({ clave }) => clave,
    fila: ({ clave, dice }) => (clave === 'despues' ? deDespues(carta!) : sinTexto(dice)),
  });
}

/**
 * The job and the text are both read when the button is pressed, so the handler built once at
 * start-up works for whichever job is on view.
 */
async function aWord(mensaje: HTMLElement): Promise<void> {
  const en = enEsta();
  const deLaCopia = {
    nombre: 'Lo que necesitamos',
    texto: visor?.cliente?.markdown,
  };
  const listo = 'Guardado en Word: ahí está, listo para adjuntar.';
  await enWord(mensaje, () => varemo.clienteEnWord(en), deLaCopia, listo);
}

/**
 * Has to run before the first `pintarCartaDePendientes`, which looks up the sheet and its buttons
 * by id and counts on finding them. `iniciarCliente` calls it.
 */
export function armarCartaDePendientes(): void {
  const carta = nodo('div', 'carta cliente-carta tal-cual');
  carta.id = 'pendientes-carta';
  const mensaje = nodo('p', 'mensaje-campo');
  mensaje.id = 'cliente-mensaje';
  mensaje.role = 'status';
  // The handler names `copiar` inside its own definition. That works because it runs on a click,
  // once the constant already has its value.
  const copiar = boton('boton-vidrio ver', 'Copiar', async () => {
    desplegarCarta(carta, copiar);
    // Copies the markdown held by the visor rather than the text on screen, which keeps the
    // letter's structure available to `copiarCarta`.
    const si = await copiarCarta(visor?.cliente?.markdown ?? '');
    const dice = si ? 'Copiado: pégalo en tu correo.' : 'No se pudo copiar.';
    decirAqui(mensaje)(dice, { falla: !si });
  });
  copiar.id = 'cliente-copiar';
  const botones = con(
    nodo('div', 'bloque-botones'),
    copiar,
    botonQueArma('boton-vidrio ver', 'En Word', () => aWord(mensaje)),
  );
  botones.id = 'pendientes-carta-botones';
  // Without this reset, a second job whose letter is also alone would match the remembered value
  // and its fold would not be opened.
  alDejarDeVer(() => {
    abiertaSola = false;
  });
  const nota = nodo('p', 'nota', 'Lo que esperan los pendientes del cliente, listo para mandarle.');
  const como = comoFunciona([
    'Va en español llano, por área y sin nada del despacho. Se pone al día solo cuando un pendiente se cierra o se abre otro.',
  ]);
  $('#cuerpo-esperan-pendientes')!.append(nota, como, carta, botones, mensaje);
}
