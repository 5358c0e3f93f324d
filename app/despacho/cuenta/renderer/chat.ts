// Sin acceso al despacho no se platica con el asistente ni se le pide trabajo: el chat pide la
// invitación nueva, y vuelve solo en cuanto la persona entra otra vez.
import { fijarRazonGeneral } from '../../../asistente/chat/comun/enfila.ts';
import { ponerLetrero } from '../../../asistente/chat/renderer/caja/letreros.ts';
import { ponerEstado } from '../../../asistente/chat/renderer/columna/cabeza.ts';
import { avisarCambio, chat, estadoLibre } from '../../../asistente/chat/renderer/estado.ts';
import { abrirAsistente } from '../../../asistente/chat/renderer/platica/abrir.ts';
import { saludar } from '../../../asistente/chat/renderer/platica/restaurar.ts';
import { habilitar } from '../../../asistente/chat/renderer/turno/turno.ts';
import { sinAcceso } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { repintarVisor } from '../../../cimientos/panel/renderer/visor.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { alCambiarAcceso, porQueSinAcceso } from './acceso.ts';

const PIDE_INVITACION =
  'Ya no tienes acceso a Varemo. Cuando vuelvas a entrar con tu invitación nueva, aquí seguimos platicando de esta auditoría.';

/** Sin acceso, pone en el chat cómo se recupera y contesta true. */
export function pedirInvitacion(): boolean {
  if (!sinAcceso) return false;
  ponerEstado('Sin acceso');
  saludar(() => PIDE_INVITACION);
  return true;
}

function pintarChatSinAcceso(si: boolean): void {
  fijarRazonGeneral(si ? porQueSinAcceso() : null);
  // Lo que ya se ve y le pide algo al asistente también se apaga, o se vuelve a prender.
  avisarCambio();
  const caja = $<HTMLTextAreaElement>('#entrada-chat')!;
  caja.classList.toggle('sin-acceso', si);
  ponerLetrero(caja);
  if (chat.abierto) {
    habilitar(chat.sesionLista);
    if (!chat.ocupado) ponerEstado(estadoLibre());
  }
  void abrirAsistente();
}

export function unirAlChat(): void {
  alCambiarAcceso(pintarChatSinAcceso);
  // Lo que decidía ya no espera de esa persona.
  alCambiarAcceso(() => repintarVisor('avance', 'correcciones', 'fechas', 'visitas'));
}
