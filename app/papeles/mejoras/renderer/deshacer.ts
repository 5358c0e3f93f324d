// «Deshacer» una mejora: pide el porqué ahí mismo, y el asistente lo revisa antes de deshacerla.
import { razonOcupado } from '../../../asistente/chat/comun/enfila.ts';
import { alCambiarChat, chat, conectado } from '../../../asistente/chat/renderer/estado.ts';
import {
  alCambiarPedidos,
  marcarPedidos,
  pedidosTarjeta,
  pedir,
} from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { laQueSeVe, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { repintarVisor } from '../../../cimientos/panel/renderer/visor.ts';
import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { boton } from '../../../cimientos/piezas/renderer/nodo.ts';
import { preguntaPorque } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { mensajeDeshacerMejora } from '../comun/mensajes.ts';
import type { Mejora } from '../comun/panel.ts';

/**
 * Prefix shared by the marks, `seDeshace` and the subscription in `iniciarDeshacer`; all three
 * must agree or the button stops following its request.
 */
const SU_CLAVE = 'deshacer-mejora:';

/** El asistente la está revisando. Un renglón lo necesita saber para volver a pintarse. */
export const seDeshace = (id: string): boolean => pedidosTarjeta.has(SU_CLAVE + id);

const porQueNo = () =>
  razonOcupado({
    conectado: conectado(),
    ocupado: chat.ocupado,
    aunqueTrabaje: true,
    sinCliente: true,
  });

function prender(suyo: HTMLButtonElement): void {
  // Null means the assistant can take the request now.
  const estado = porQueNo();
  // A button already disabled by its own request passes false even when there is a reason.
  apagar(suyo, estado !== null && !suyo.disabled && { titulo: 'Deshacer', estado });
}

/** `donde` es su renglón; mientras pregunta, se esconden sus botones. */
export function botonDeshacerMejora(
  mejora: Mejora,
  donde: HTMLElement,
  botones: HTMLElement,
): HTMLButtonElement {
  const { id } = mejora;
  const suyo = boton('boton-vidrio', 'Deshacer', () => {
    // Fixed at the click, so the draft, the request and its mark all belong to what was in view
    // then, even if the person moves elsewhere while writing.
    const en = laQueSeVe();
    preguntaPorque(
      donde,
      llaveDe('deshacer', en, id),
      'deshacerMejora',
      razon => {
        const { pedido, visible } = mensajeDeshacerMejora(mejora, miNombre(), razon);
        const alFallar = () => marcarPedidos(en, [SU_CLAVE + id], { siguen: false });
        // The mark comes only after `pedir` accepts; a refusal returns false with nothing marked.
        // If it fails later, `alFallar` removes the mark.
        if (!pedir(pedido, { en, visible, aunqueTrabaje: true, alFallar })) return false;
        marcarPedidos(en, [SU_CLAVE + id]);
        return true;
      },
      { reemplaza: botones },
    );
  });
  // A repaint builds a new button, so the pending state is restored from the marks. It goes before
  // `prender`, which reads `disabled`.
  if (seDeshace(id)) {
    suyo.textContent = 'Pedido: lo revisa el asistente';
    suyo.disabled = true;
  }
  suyo.dataset.deshace = id;
  prender(suyo);
  return suyo;
}

export function iniciarDeshacer(): void {
  // Last reason applied, so chat changes that leave it the same don't walk through the buttons.
  // New buttons get theirs from `prender` when created.
  let dicho: string | null = null;
  alCambiarPedidos(
    clave => clave.startsWith(SU_CLAVE),
    () => repintarVisor('mejoras'),
  );
  alCambiarChat(() => {
    if (dicho === porQueNo()) return;
    dicho = porQueNo();
    for (const suyo of document.querySelectorAll<HTMLButtonElement>('[data-deshace]'))
      prender(suyo);
  });
}
