// La columna del chat: se esconde para dejarle su lugar al panel, o toma el de él. Esta compu lo
// recuerda.

import { pintarBotonLateral } from '../../../../cimientos/marco/renderer/lateral.ts';
import { enDespacho, soloVer } from '../../../../cimientos/panel/renderer/copia.ts';
import { alPintarVisor } from '../../../../cimientos/panel/renderer/visor.ts';
import { almacen } from '../../../../cimientos/piezas/renderer/almacen.ts';
import { ponerOculto, ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { enPantalla } from '../../../../cimientos/piezas/renderer/pantalla.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { ponerEstado } from './cabeza.ts';

const SE_VE = 'varemo-chat';
const GRANDE = 'varemo-chat-grande';

const tablero = () => $('#tablero')!;

const recordar = (llave: string, si: boolean): void => almacen.setItem(llave, si ? '1' : '0');

export function mostrarChat(si: boolean): void {
  tablero().classList.toggle('sin-chat', !si);
  if (si) tablero().classList.remove('lateral-angosta');
  else agrandarChat(false);
  pintarBotonLateral();
  recordar(SE_VE, si);
}

export const ponerSinChat = (frase: string): void => {
  ponerTexto($('#aviso-sin-chat-texto')!, frase);
  ponerOculto($('#aviso-sin-chat')!, !frase);
};

/** Si se ven las auditorías del despacho, o la copia de una: ahí no hay chat, y lo que no se pudo va arriba del panel. */
export const sinChat = (): boolean => enDespacho || soloVer !== null;

/** Junto a lo que todavía no se lee ahí: quien sólo ve copias no vuelve al chat. */
export function decirSinChat(frase: string): void {
  const ya = $('#aviso-sin-chat-texto')!.textContent;
  if (!ya.includes(frase)) ponerSinChat(ya ? `${ya} ${frase}` : frase);
}

export function agrandarChat(si: boolean): void {
  tablero().classList.toggle('chat-grande', si);
  const boton = $('#agrandar-chat')!;
  boton.ariaPressed = String(si);
  boton.ariaLabel = si ? 'Achicar el chat' : 'Agrandar el chat';
  boton.title = boton.ariaLabel;
  // En una ventana angosta, la barra lateral cabe junto a él.
  pintarBotonLateral();
  recordar(GRANDE, si);
}

/** Quien va a algo del panel lo tiene que ver: el chat agrandado le devuelve su lugar. */
export function destapar(lugar: Element): void {
  const panel = lugar.closest('#visor');
  if (panel && !enPantalla(panel)) agrandarChat(false);
}

export function iniciarColumna(): void {
  $('#ocultar-asistente')!.addEventListener('click', () => {
    mostrarChat(false);
    $('#ver-asistente')!.focus();
  });
  $('#ver-asistente')!.addEventListener('click', () => {
    mostrarChat(true);
    // Mientras la sesión abre, la caja no toma el foco.
    ($('#entrada-chat:enabled') ?? $('#mensajes')!).focus();
  });
  $('#agrandar-chat')!.addEventListener('click', () =>
    agrandarChat(!tablero().classList.contains('chat-grande')),
  );
  $('#aviso-sin-chat-visto')!.addEventListener('click', () => ponerSinChat(''));
  // De regreso en la suya ya lo dice el chat.
  alPintarVisor(() => !sinChat() && ponerSinChat(''));
  if (almacen.getItem(SE_VE) === '0') mostrarChat(false);
  if (almacen.getItem(GRANDE) === '1') agrandarChat(true);
  varemo.alEsperandoSesion(() => ponerEstado('Terminando lo de antes…'));
}
