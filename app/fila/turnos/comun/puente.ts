// Lo que la página pide sobre la fila de papeles de esta compu y el límite de uso de Claude.
import { avisa, pide, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { CualPregunta, PreguntaALaVista } from './energia.ts';
import type { SmallComputerNotice } from './memoria/compu_chica.ts';
import type { PlanId } from './plan/planes.ts';
import type { PlanView } from './plan/vista.ts';
import type { LimitsView } from './registros.ts';

/** Lo que contestó la fila a «Arrancar ya». */
export interface LoQueArranco {
  ok: boolean;
  arranco?: boolean;
  /** Por qué sigue en la fila, en pocas palabras. */
  razon?: string;
  error?: string;
}

export interface Pila {
  /** De 0 a 1. */
  nivel: number;
  /** No está conectada a la luz. */
  enPila: boolean;
  /** La página acaba de cargar. */
  alCargar?: boolean;
}

export const fila = {
  limites: pide<() => LimitsView | null>('limites:datos', { callada: true }),
  alLimites: avisa<LimitsView | null>('limites:datos'),
  /** Por su llave en la fila o, en una auditoría, por su corrida. */
  arrancarYa:
    pide<(cual: { llave: string } | { corrida: string; trabajo: Trabajo }) => LoQueArranco>(
      'fila:arrancar',
    ),
  /** Un pedido programado ya se le mandó al asistente, o la persona lo quitó. */
  programado:
    pide<(cual: { id: string; accion: 'enviado' | 'quitar' }) => { ok: boolean }>(
      'fila:programado',
    ),
  memoriaChica: pide<() => SmallComputerNotice | null>('memoria:chica', { callada: true }),
  planClaude: pide<() => PlanView>('plan:leer'),
  elegirPlan: pide<(id: PlanId) => PlanView | { error: string }>('plan:elegir'),
  /** Esta compu se queda prendida en la noche. */
  nocheEquipo: pide<(si: boolean) => boolean>('equipo:noche'),
  pila: pide<(pila: Pila) => true>('energia:pila', { callada: true }),
  responderEnergia:
    pide<(respuesta: { cual: CualPregunta; valor: string }) => boolean>('energia:responder'),
  alEnergia: avisa<PreguntaALaVista>('energia:pregunta'),
};
