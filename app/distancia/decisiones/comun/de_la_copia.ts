// Lo que la persona ya decidió de algo que ve en una copia: ahí sale cómo va, en lugar de ofrecerlo otra vez.
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import { conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { type PideCambio, sePidioCambio } from '../../../dudas/pendientes/comun/sin_entrar.ts';
import { EN_CAMINO, POR_COMPU } from './clases.ts';
import type { CualCopia, DecisionRow, Objetos, RemoteDecisionType } from './registros.ts';

/** Lo que una copia enseña de algo ya decidido: igual en todas partes. */
export const pastillaDe = ({ tono, chip }: Pick<DecisionRow, 'tono' | 'chip'>): Pastilla => ({
  tono,
  texto: `A distancia: ${conMinuscula(chip)}`,
});

/**
 * Se le pidió un cambio en lugar de aprobarlo, y espera al encargado. `suyo`: el que pidió quien mira. El que nadie ha firmado
 * les sigue tocando a los demás.
 */
export const esperaElCambio = (
  papel: Papel,
  suyo: Pick<DecisionRow, 'estado'> | null,
  abiertas?: readonly PideCambio[],
): boolean =>
  (suyo !== null && EN_CAMINO.includes(suyo.estado)) ||
  (Boolean(suyo ?? papel.primera_firma) && sePidioCambio(papel, abiertas));

/** La copia a la vista; junta, es la de todas las compus que llevan esa auditoría. */
export interface CopiaALaVista extends CualCopia {
  junta: boolean;
  /** Las compus de otros equipos con el mismo cliente y el mismo año. */
  aparte?: readonly string[];
}

const esDeAqui = (
  { compu, junta, aparte = [] }: CopiaALaVista,
  decidida: Pick<DecisionRow, 'compu'>,
): boolean => decidida.compu === compu || (junta && !aparte.includes(decidida.compu));

/** Lo que decidió en esa copia, no quedó y hay que volver a decidir. */
export const porDecidirOtraVez = (
  filas: readonly DecisionRow[],
  copia: CopiaALaVista,
): DecisionRow[] =>
  filas.filter(
    una =>
      una.verOtraVez &&
      una.empresa === copia.empresa &&
      una.ejercicio === copia.ejercicio &&
      esDeAqui(copia, una),
  );

/**
 * La suya, si hay: primero la que todavía va en camino; después, la más nueva. La que llegó cuando eso ya estaba resuelto no
 * tapa a la que lo resolvió.
 */
export function decisionEn<T extends RemoteDecisionType>(
  filas: readonly DecisionRow[],
  copia: CopiaALaVista,
  tipo: T,
  es: (objeto: Partial<Objetos[T]>) => boolean,
): DecisionRow | null {
  const { empresa, ejercicio, compu } = copia;
  const deCadaCompu = POR_COMPU.includes(tipo);
  const suyas = filas.filter(
    una =>
      una.tipo === tipo &&
      una.empresa === empresa &&
      // El año de lo que numera cada compu lo dice su número.
      (deCadaCompu || una.ejercicio === String(ejercicio)) &&
      (deCadaCompu ? una.compu === compu : esDeAqui(copia, una)) &&
      una.estado !== 'retirada' &&
      una.estado !== 'cancelada' &&
      es(una.objeto as Partial<Objetos[T]>),
  );
  const enCamino = suyas.find(({ estado }) => EN_CAMINO.includes(estado));
  const cuenta = suyas.find(({ estado, sinFalla }) => estado !== 'no_aplicada' || !sinFalla);
  return enCamino ?? cuenta ?? suyas[0] ?? null;
}
