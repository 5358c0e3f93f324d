// Los papeles pedidos desde una copia, como los guarda la nube.
import type { Pedido } from '../pedido.ts';

declare module '../datos.ts' {
  interface Despacho {
    /** Los que se pidieron desde una copia, por su identidad. */
    papeles?: Record<string, PapelPedido>;
  }
}

export interface PapelPedido {
  de: string;
  empresa: string;
  ejercicio: string;
  compu: string;
  /** Cuál, en el índice de la copia. */
  papel: string;
  pedido: string;
  pdf?: true;
  /** La época con que se cifró, desde que llegó. */
  epoca?: number;
  estado: 'pedido' | 'contestado';
}

export const claveDe = (id: string) => `papel-${id}`;

type Donde = Pick<Pedido, 'despacho' | 'almacen'>;

export function olvidar({ despacho, almacen }: Donde, cuales: (uno: PapelPedido) => boolean): void {
  for (const [id, uno] of Object.entries(despacho.papeles ?? {}))
    if (cuales(uno)) {
      delete despacho.papeles![id];
      almacen.dejar(claveDe(id), []);
    }
}

export const olvidarPapeles = (
  donde: Donde,
  { empresa, ejercicio, compu }: Pick<PapelPedido, 'empresa' | 'ejercicio' | 'compu'>,
): void =>
  olvidar(
    donde,
    uno => uno.empresa === empresa && uno.ejercicio === ejercicio && uno.compu === compu,
  );
