// Las respuestas a las tarjetas esperan aquí unos segundos y salen juntas. Las guardadas de una
// auditoría salen al volver a abrir su asistente.
import * as Guardadas from '../../../comun/chat/juntas.ts';
import { Juntas } from '../../../comun/chat/juntas.ts';
import { almacen } from '../../almacen.ts';
import { antesDeEnviar, enviar } from '../envio/enviar.ts';
import { alReiniciar, chat, conectado } from '../estado.ts';
import { vecinosDelChat } from '../vecinos.ts';

export const juntas = new Juntas({
  alSoltar(grupo) {
    if (!conectado()) {
      juntas.devolver(grupo);
      return;
    }
    enviar(grupo.mensaje, grupo.visible, [], { quieto: true });
    vecinosDelChat.pintarTarjetas?.();
  },
  alCambiar(respuestas) {
    if (chat.auditoria) Guardadas.guardar(almacen, chat.auditoria, respuestas);
  },
  reloj: {
    poner: (f, ms) => setTimeout(f, ms),
    quitar: cuenta => clearTimeout(cuenta as ReturnType<typeof setTimeout>),
  },
});

/** El asistente de la auditoría ya contesta: sale lo que se quedó esperando. */
export function soltarGuardadas(): void {
  if (chat.auditoria) juntas.recuperar(Guardadas.tomar(almacen, chat.auditoria));
  juntas.soltar();
}

antesDeEnviar(() => juntas.soltar());
alReiniciar(() => juntas.descartar());
