// Mostrar y ocultar la barra lateral, con su botón y su atajo. En una ventana angosta no cabe junto
// al asistente: toma su lugar y se lo devuelve.
import { almacen } from '../../piezas/renderer/almacen.ts';
import { $ } from '../../piezas/renderer/nodo.ts';
import { esMac } from '../../piezas/renderer/pagina.ts';
import { vistaActual } from './vistas.ts';

export const VENTANA_ANGOSTA = '(max-width: 900px)';
const LLAVE = 'varemo-lateral';

const tablero = $('#tablero')!;
const boton = $('#ver-lateral')!;
const angosta = matchMedia(VENTANA_ANGOSTA);

export const atajoLateral = (): string => (esMac() ? '⌃⌘S' : 'Ctrl+B');
export const lateralAbierta = (): boolean => !tablero.classList.contains('sin-lateral');

/** Las tres columnas no caben y el asistente es una de ellas. */
export const enAngosta = (): boolean =>
  angosta.matches &&
  !tablero.classList.contains('sin-chat') &&
  !tablero.classList.contains('chat-grande') &&
  !document.body.classList.contains('en-despacho');

/** La persona la ve: en la angosta empieza escondida. */
export const lateralALaVista = (): boolean =>
  enAngosta() ? tablero.classList.contains('lateral-angosta') : lateralAbierta();

const alMover: (() => void)[] = [];

/** Corre cada vez que la barra se muestra o se oculta. */
export const alMoverLateral = (f: () => void): void => void alMover.push(f);

function escribirBoton(seVe: boolean): void {
  const que = `${seVe ? 'Ocultar' : 'Mostrar'} la barra lateral`;
  boton.setAttribute('aria-expanded', String(seVe));
  boton.setAttribute('aria-label', que);
  boton.title = `${que} (${atajoLateral()})`;
}

export function pintarBotonLateral(): void {
  escribirBoton(lateralALaVista());
  for (const f of alMover) f();
}

export function mostrarLateral(si: boolean, { guardar = true } = {}): void {
  tablero.classList.toggle('sin-lateral', !si);
  escribirBoton(si);
  if (guardar) almacen.setItem(LLAVE, si ? '1' : '0');
  for (const f of alMover) f();
}

/** Lo que tenía el foco en el asistente cuando la barra tomó su lugar. */
let delAsistente: HTMLElement | null = null;

export function alternarLateral(): void {
  const foco = document.activeElement as HTMLElement;
  const enLaBarra = $('#lateral')!.contains(foco);
  const esAngosta = enAngosta();
  if (esAngosta) tablero.classList.toggle('lateral-angosta');
  else {
    mostrarLateral(!lateralAbierta());
    // La que se acaba de ocultar no vuelve sola en lugar del asistente al angostar la ventana.
    tablero.classList.remove('lateral-angosta');
  }
  pintarBotonLateral();
  // Quien oculta con el teclado donde estaba queda en el botón que lo regresa; en el asistente sigue donde iba.
  if (esAngosta && $('#chat')!.contains(foco)) {
    delAsistente = foco;
    boton.focus();
  } else if (esAngosta && delAsistente && (enLaBarra || foco === boton)) {
    delAsistente.focus();
    delAsistente = null;
  } else if (enLaBarra) boton.focus();
}

/** La trae a la vista, aunque la persona la haya ocultado o no quepa junto al asistente. */
export function traerLateral(): void {
  mostrarLateral(true);
  if (enAngosta() && !$('#lateral')!.checkVisibility()) alternarLateral();
}

function esAtajo(e: KeyboardEvent): boolean {
  if (e.altKey || e.shiftKey || !e.ctrlKey) return false;
  return esMac()
    ? e.metaKey && e.key.toLowerCase() === 's'
    : !e.metaKey && e.key.toLowerCase() === 'b';
}

export function iniciarLateral(): void {
  boton.addEventListener('click', alternarLateral);
  angosta.addEventListener('change', pintarBotonLateral);
  document.addEventListener('keydown', e => {
    if (vistaActual !== 'asistente' || !esAtajo(e)) return;
    e.preventDefault();
    alternarLateral();
  });
  mostrarLateral(almacen.getItem(LLAVE) !== '0', { guardar: false });
  pintarBotonLateral();
}
