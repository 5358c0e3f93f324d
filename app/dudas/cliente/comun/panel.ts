import type { PedidoAlCliente } from './ver.ts';

export interface DelCliente {
  /** El correo de la semana y todo lo pedido desde el arranque. */
  pedidoAlCliente: PedidoAlCliente | null;
}
