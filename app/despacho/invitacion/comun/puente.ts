// Lo que la página pide para entrar a un despacho con una invitación.
import { pide } from '../../../cimientos/puente/comun/tabla.ts';

/** La compu trae auditorías de otro despacho, y quien entra todavía no dice que pasan a éste. */
export interface TraeDeOtro {
  despacho: string;
  deOtro: string[];
}

export type Entrada =
  { ok: true; despacho: string; nombre: string } | TraeDeOtro | { error: string };

export const invitacion = {
  /** Con lo que la persona pegó: su invitación, o el mensaje entero. `conTodo`: lo que trae la compu pasa a ese despacho. */
  conectarDespacho: pide<(pegado: string, conTodo?: boolean) => Entrada>('cuenta:conectar'),
};
