// El botón redondo de la caja: manda lo escrito o, sin nada escrito, detiene al asistente.
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { alCambiarChat, caja, chat, conectado } from '../estado.ts';

/** Lo que se manda mientras su sesión abre, o apenas se le va a pedir, le llega en cuanto abra. */
export const seLeEscribe = (): boolean =>
  chat.sesionLista ||
  conectado() ||
  (chat.auditoria !== null && $('#entrada-chat:enabled') !== null);

export function pintarBoton(): void {
  const boton = $<HTMLButtonElement>('#enviar');
  if (!boton) return;
  const que = caja?.queHace() ?? 'nada';
  const detiene = que === 'detener';
  const apagado = !seLeEscribe() || que === 'nada' || (detiene && chat.deteniendo);
  // Corre con cada tecla: sólo se escribe lo que cambió.
  const nombre = detiene ? 'Detener' : 'Enviar';
  if (boton.ariaLabel !== nombre) {
    boton.ariaLabel = nombre;
    boton.classList.toggle('detiene', detiene);
  }
  if (boton.disabled !== apagado) boton.disabled = apagado;
}

alCambiarChat(pintarBoton);
