import { verYa } from '../../../cimientos/panel/renderer/visor.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { WeeklyMail } from '../comun/ver.ts';

/** Ya está anotado en el correo del cliente. */
export const yaQuedo = (trabajo: Trabajo, cambia: Partial<WeeklyMail>): void =>
  verYa(trabajo, 'pedidoAlCliente', pedido => ({
    ...pedido,
    correo: { ...pedido.correo, ...cambia },
  }));
