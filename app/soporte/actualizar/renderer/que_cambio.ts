// «Ya tienes Varemo…»: lo que cambió, la primera vez que abre una versión nueva. Espera a que se vea el panel y
// vuelve cada vez que se abre, hasta que la persona la cierra.
import { alCambiarVista, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { armarAviso, mostrarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cabezaAviso } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { QueCambio } from '../comun/registros.ts';
import { abrirLoNuevo } from './lo_nuevo.ts';
import { renglonesDe } from './novedades.ts';

const AVISO = 'que-cambio';
/**
 * Milliseconds between iniciarQueCambio and asking the bridge for the change to show.
 */
const AL_ABRIR = 4000;

/**
 * The change that arrived while another view was showing; null when nothing waits. Only
 * mostrarQueCambio writes it.
 */
let espera: QueCambio | null = null;

const conId = <E extends HTMLElement>(elemento: E, parte: string): E =>
  Object.assign(elemento, { id: `${AVISO}-${parte}` });

/**
 * Must run before mostrarQueCambio, which finds the text, the list and the card by the ids given
 * here.
 */
function armar(): void {
  const todo = boton('boton-texto', 'Ver todo', () => {
    cerrarQueCambio();
    void abrirLoNuevo();
  });
  armarAviso(
    AVISO,
    'sello',
    'Ya tienes una versión nueva',
    conId(nodo('p', 'nota'), 'texto'),
    conId(nodo('ul', 'lonuevo-lista'), 'lista'),
    con(
      nodo('div', 'aviso-botones que-cambio-botones'),
      conId(todo, 'todo'),
      conId(boton('boton-acento', 'Entendido', cerrarQueCambio), 'listo'),
    ),
  );
  conId($(`#${AVISO} .aviso-rotulo`)!, 'titulo');
}

const seVeElPanel = () => vistaActual === 'asistente';

/**
 * Takes both the bridge's answer and whatever was left in espera. Clearing espera first and
 * refilling it only outside the panel means a change already shown is not shown again at the next
 * view change.
 */
export function mostrarQueCambio(cambio: QueCambio | null | undefined): void {
  if (!cambio) return;
  espera = null;
  if (!seVeElPanel()) {
    espera = cambio;
    return;
  }
  const { titulo, texto, entradas, mas } = cambio;
  ponerTexto($(`#${AVISO}-texto`)!, texto);
  const lista = $(`#${AVISO}-lista`)!;
  lista.replaceChildren(...renglonesDe(entradas, mas, dicho => `${dicho}: en “Ver todo”.`));
  ponerOculto(lista, entradas.length === 0);
  const cuantas = entradas.length + mas;
  const dice = `${cuantas} ${cuantas === 1 ? 'novedad' : 'novedades'}`;
  cabezaAviso(AVISO, { titulo, pastillas: cuantas > 0 ? [{ texto: dice, tono: 'azul' }] : [] });
  mostrarAviso(AVISO);
}

/**
 * Hides the card at once without waiting for the bridge; if the call fails, the card stays hidden
 * for now.
 */
export function cerrarQueCambio(): void {
  ponerOculto($(`#${AVISO}`)!, true);
  void varemo.queCambioVisto().catch(() => null);
}

export function iniciarQueCambio(): void {
  armar();
  alCambiarVista(() => mostrarQueCambio(espera));
  setTimeout(() => void varemo.queCambio().then(mostrarQueCambio, () => {}), AL_ABRIR);
}
