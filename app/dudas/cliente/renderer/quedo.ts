import { recibirCambios, visor } from '../../../cimientos/panel/renderer/visor.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { WeeklyMail } from '../comun/ver.ts';

/** Ya está anotado: el correo se ve así desde ahora, sin ofrecer otra vez lo mismo mientras el panel lo vuelve a leer. */
export function yaQuedo(trabajo: Trabajo, cambia: Partial<WeeklyMail>): void {
  const pedido = visor?.trabajo === trabajo && visor.pedidoAlCliente;
  if (!pedido) return;
  const correo = { ...pedido.correo, ...cambia };
  recibirCambios({ trabajo, pedidoAlCliente: { ...pedido, correo } });
}
