// Sin acceso al despacho no se platica con el asistente ni se le pide trabajo: el chat pide la
// invitación nueva, y vuelve solo en cuanto la persona entra otra vez.
import { fijarRazonGeneral } from '../../comun/chat/enfila.ts';
import { ponerLetrero } from '../chat/caja/letreros.ts';
import { ponerEstado } from '../chat/columna/cabeza.ts';
import { pintarPide } from '../chat/pedidos/fila.ts';
import { abrirAsistente } from '../chat/platica/abrir.ts';
import { saludar } from '../chat/platica/restaurar.ts';
import { ponerVecinosDelChat } from '../chat/vecinos.ts';
import { pedirLoQueFalte } from '../claude/falta.ts';
import { $ } from '../piezas/nodo.ts';
import { alCambiarAcceso, SIN_ACCESO, sinAcceso } from './acceso.ts';

const PIDE_INVITACION =
  'Ya no tienes acceso a Varemo. Cuando vuelvas a entrar con tu invitación nueva, aquí seguimos platicando de esta auditoría.';

function pedirInvitacion(): boolean {
  if (!sinAcceso) return false;
  ponerEstado('Sin acceso');
  saludar(PIDE_INVITACION);
  return true;
}

function pintarChatSinAcceso(si: boolean): void {
  fijarRazonGeneral(si ? SIN_ACCESO : null);
  pintarPide();
  const caja = $<HTMLTextAreaElement>('#entrada-chat')!;
  caja.classList.toggle('sin-acceso', si);
  ponerLetrero(caja);
  void abrirAsistente();
}

export function unirAlChat(): void {
  ponerVecinosDelChat({
    loImpide: () => pedirInvitacion() || pedirLoQueFalte(),
    pidioCuenta: pedirLoQueFalte,
    sinAcceso: () => sinAcceso,
  });
  alCambiarAcceso(pintarChatSinAcceso);
}
