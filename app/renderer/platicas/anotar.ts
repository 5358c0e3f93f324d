// Lo que la persona confirmó se anota en su registro. Si no se pudo, falla con la frase que lo dice.
import type { Contestada } from '../../comun/pendientes/panel.ts';
import type { PorConfirmar } from '../../comun/platicas/propuestas.ts';
import { visor } from '../panel/visor.ts';
import { responder } from '../pendientes/responder.ts';
import type { Platica } from './estado.ts';

export interface Confirmada {
  readonly esta: Platica;
  readonly propuesta: PorConfirmar;
  /** La respuesta que su pendiente ya tenía, como se leyó al confirmar. */
  readonly vista: Contestada | null;
  readonly quien: string;
  readonly razon: string;
}

/** La respuesta que ya tiene el pendiente del que se platica. */
export function yaContestaron({ asunto }: Platica): Contestada | null {
  if (!('pendiente' in asunto)) return null;
  const { id } = asunto.pendiente;
  return visor?.pendientes?.abiertas.find(p => p.id === id)?.contestada ?? null;
}

/** Contesta si con eso acabó la plática. */
export async function anotar(confirmada: Confirmada): Promise<boolean> {
  const { esta, propuesta, vista, quien, razon } = confirmada;
  const { asunto, id } = esta;
  if (propuesta.de === 'pendiente' && 'pendiente' in asunto) {
    const { texto, aviso, tipo, fuente, fundamento } = propuesta;
    const contestada = await responder({ ...asunto.pendiente, contestada: vista }, texto, quien, {
      platica: id,
      aviso,
      tipo,
      fuente,
      fundamento,
      razon,
    });
    asunto.alContestar?.(contestada);
  }
  return true;
}
