// Lo que se le pide desde la copia a la compu que lleva la auditoría: que haga un papel, o que su asistente lo atienda.
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import type { SoloVer } from '../../../cimientos/panel/comun/copia.ts';
import { esperaLaFinal } from '../../../cimientos/panel/comun/visitas.ts';
import type { DecisionRow } from '../../decisiones/comun/registros.ts';
import { esDeAntes } from './control.ts';
import type { PapelDeCopia } from './registros.ts';

const UN_DIA = 24 * 3_600_000;
const LA_QUE_LA_LLEVA = 'la compu que la lleva';

type Copia = Partial<
  Pick<SoloVer, 'quien' | 'enLinea' | 'sinRed' | 'decide' | 'papel' | 'socio' | 'socioNota'>
>;

export const quienLaLleva = ({ quien }: Copia): string => quien || LA_QUE_LA_LLEVA;

export const PIDE_AL_ASISTENTE = {
  instruir: { boton: 'Instruir', que: 'que lo instruya' },
  llego: { boton: '¿Ya llegó?', que: 'que revise si ya llegó lo que le falta' },
  corregir: { boton: 'Corregir ahora', que: 'que lo corrija ya' },
} as const;
export type QueSePide = keyof typeof PIDE_AL_ASISTENTE;

/** Qué se le puede pedir de un papel al asistente de allá, según cómo va. */
export function loQueSePide(papel: Papel): QueSePide | null {
  const { estado, llego } = papel;
  if (estado === 'por_instruir') return 'instruir';
  if (estado === 'por_corregir') return 'corregir';
  return estado === 'espera' && !llego && !esperaLaFinal(papel) ? 'llego' : null;
}

const pasoUnDia = (desde: string | undefined, ahora: number): boolean =>
  ahora - Date.parse(desde ?? '') >= UN_DIA;

/** Lo que ya se hizo se puede volver a pedir: al otro día, o en cuanto el papel siguió su camino. */
export const yaCuenta = (
  decision: DecisionRow | null,
  papel: Pick<Papel, 'desde' | 'mirado'>,
  ahora: number,
): DecisionRow | null =>
  decision?.estado === 'aplicada' &&
  (esDeAntes(decision, papel) || pasoUnDia(decision.decidida, ahora))
    ? null
    : decision;

/** Le llegó a su compu. El que en un día nadie empezó se quedó: a su asistente lo detuvieron, o contestó otra cosa. */
const loTiene = ({ estado, pedido_distancia: pedido }: Papel) =>
  estado === 'pendiente' && pasoUnDia(pedido?.fecha, Date.now()) ? undefined : pedido;

export type PedirHacer =
  | { espera: string; tono: 'azul' | 'warn' }
  | { nota: string }
  | { boton: 'Pedirlo' | 'Pedirlo otra vez' };

/**
 * «Pedirlo», o en qué va. Lo que dice la copia gana a una lista que todavía no se vuelve a leer. `final`: va sólo en la visita
 * final, que no se ha abierto; en su compu tampoco se ofrece hacerlo.
 */
export function pedirHacer(
  papel: Papel,
  decision: DecisionRow | null,
  copia: Copia,
  final = false,
): PedirHacer | null {
  if (papel.estado !== 'pendiente') return null;
  if (loTiene(papel) || decision?.estado === 'aplicada')
    return { espera: 'Pedido; ya está en su fila', tono: 'azul' };
  if (decision?.estado === 'por_mandar')
    return { espera: 'Pedido; sale en cuanto vuelva la nube', tono: 'warn' };
  if (decision?.estado === 'por_aplicar')
    return copia.enLinea
      ? { espera: 'Pedido; llega en unos minutos', tono: 'azul' }
      : { espera: 'Pedido; esa compu está apagada', tono: 'warn' };
  if (!copia.decide || final) return null;
  if (copia.socio === false) return { nota: copia.socioNota ?? '' };
  return { boton: decision ? 'Pedirlo otra vez' : 'Pedirlo' };
}

const EN_QUE_VA: Partial<Record<Papel['estado'], (quien: string) => string>> = {
  pendiente: quien =>
    `le llegó a ${quien}, y su asistente lo lanza en cuanto pueda, con su revisión`,
  en_fila: () => 'espera su turno en la fila',
  elaborando: () => 'se está haciendo',
};

/** Quién lo pidió y cómo va; null si no se pidió, o si ya lo dice su estado. */
export function notaPedidoDistancia(
  papel: PapelDeCopia,
  copia: Copia,
  yo?: string | null,
): string | null {
  const [pedido, va] = [loTiene(papel), EN_QUE_VA[papel.estado]];
  if (!pedido || !va) return null;
  const { persona_id, quien } = pedido;
  const pidio = persona_id && persona_id === yo ? 'Lo pediste' : `Lo pidió ${quien || 'el socio'}`;
  // Se le pidió a la que lo tiene, que puede no ser la de la copia abierta.
  return `${pidio} a distancia: ${va(quienLaLleva(papel.enCompu ?? copia))}.`;
}
