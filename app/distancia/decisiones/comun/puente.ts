// Decidir desde la copia de una auditoría, y seguir cómo va cada decisión.
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { Decidido, DecisionListView, PedidoDeDecidir } from './registros.ts';

/** Una decisión que espera, por su número; su razón, si la persona escribió una. */
export interface UnaQueEspera {
  id: string;
  razon?: string;
}

type Hecho = { ok: true } | { error: string };

export const decisiones = {
  /**
   * `forzar` le pregunta otra vez a la nube. Mientras algo espera se pregunta cada minuto; `sabidas` dice lo que ya se sabe,
   * con la hora de ahora.
   */
  misDecisiones: pide<(d: { forzar: boolean; sabidas?: boolean }) => DecisionListView>(
    'distancia:mias',
    { callada: true },
  ),
  decidirDistancia: pide<(d: PedidoDeDecidir) => Decidido>('distancia:decidir'),
  /** La que se dejó para confirmarla desde el celular. */
  confirmarDecision: pide<(d: UnaQueEspera) => Hecho>('distancia:confirmar'),
  retirarDecision: pide<(d: UnaQueEspera) => Hecho>('distancia:retirar'),
};
