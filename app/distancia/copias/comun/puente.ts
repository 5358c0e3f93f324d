// Las copias de las auditorías del despacho: su tabla, y los papeles que se le piden a la compu que los tiene.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { CualCopia } from '../../decisiones/comun/registros.ts';
import type { CopiesTable, PaperRequestView } from './registros.ts';

/** La tabla como va ahora, de lo que se bajó a esa hora. */
export interface TablaAlDia extends CopiesTable {
  traida: number;
}

export interface PedidoDePapel {
  /** La copia que se veía, tomada al picar. */
  copia: CualCopia;
  /** La compu que lo tiene: en una copia junta puede ser otra. */
  compu: string;
  /** Cuál, en el índice de la copia. */
  papel: string;
  archivo?: string;
}

export const copiasDelDespacho = {
  /** Baja lo nuevo; sin `forzar` vale lo de hace unos segundos. Con la lista vacía, la página la pide cada rato. */
  vistas: pide<(d?: { forzar?: boolean }) => CopiesTable>('vistas:leer', { callada: true }),
  /** Null si todavía no se baja nada. La página la pide cada minuto. */
  vistasAlDia: pide<() => TablaAlDia | null>('vistas:al-dia', { callada: true }),
  /** Llegó lo de hoy, después de enseñar lo que ya estaba en esta compu. */
  alCopias: avisa('vistas:llegaron'),
  /** Ya son otras las que nadie dice quién firma. */
  alCambiarSinFirma: avisa('vistas:sin-firma'),
  pedirPapel:
    pide<(d: PedidoDePapel) => { ok: true; pedidos: PaperRequestView[] } | { error: string }>(
      'vistas:pedir',
    ),
  pedidosVista: pide<() => PaperRequestView[]>('vistas:pedidos', { callada: true }),
  /** Abre la copia que llegó, por el número de su pedido. `abierta` es el papel en el índice. */
  abrirCopiaPapel:
    pide<(id: string) => { ok: true; abierta: string } | { error: string }>('vistas:abrir-papel'),
  /** Llegó uno, no lo hallaron o ya no se puede abrir. */
  alPedidos: avisa<PaperRequestView[]>('vistas:pedidos'),
};
