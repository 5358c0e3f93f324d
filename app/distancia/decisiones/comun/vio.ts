// Lo que la persona tuvo a la vista al decidir: viaja con la decisión, y si ya es otra cosa no se aplica.
import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { PaperRequest } from '../../copias/comun/registros.ts';
import { DE_LA_FIRMA, DE_UN_PAPEL, DE_UNA_CORRECCION } from './clases.ts';
import type { CualCopia, PedidoDeDecidir } from './registros.ts';

const LARGO = 20_000;

export type LoVisto = Partial<
  Record<'recomendacion' | 'corrida' | 'entrega' | 'huella' | 'leido' | 'fecha', string | null> & {
    pendientes: string[];
  }
>;

const recomendado = (dicho: unknown): string | null =>
  typeof dicho === 'string' && dicho ? dicho.slice(0, LARGO) : null;

/** La huella que puso la compu que lo tiene; una copia de antes no la trae. */
const conLeido = (leido: unknown) => (typeof leido === 'string' && leido ? { leido } : {});

/** El papel que se pidió y llegó, en esa compu. */
export const laQueLlego = (
  pedidos: readonly PaperRequest[],
  { empresa, compu }: Pick<CualCopia, 'empresa' | 'compu'>,
  papelId: string | undefined,
): PaperRequest | undefined =>
  pedidos.find(
    uno =>
      uno.estado === 'listo' &&
      uno.empresa === empresa &&
      uno.compu === compu &&
      uno.papel === papelId,
  );

/** Null: esa clase de decisión no lleva nada. Vacío: no se sabe qué vio, y entonces no se manda. */
export function loQueVio(
  { tipo, vio, papelId }: Pick<PedidoDeDecidir, 'tipo' | 'vio' | 'papelId'>,
  pedidos: readonly PaperRequest[],
  copia: Pick<CualCopia, 'empresa' | 'compu'>,
): LoVisto | null {
  if (tipo === 'asi_pendiente') {
    const recomendacion = recomendado(vio?.recomendacion);
    return recomendacion ? { recomendacion, ...conLeido(vio?.leido) } : {};
  }
  if (tipo === 'contestar')
    return vio?.recomendacion === undefined
      ? {}
      : { recomendacion: recomendado(vio.recomendacion), ...conLeido(vio.leido) };
  if (DE_UNA_CORRECCION.includes(tipo)) return conLeido(vio?.leido);
  if (DE_LA_FIRMA.includes(tipo)) return vio?.huella ? { huella: vio.huella } : {};
  if (tipo === 'asi_periodo' || tipo === 'asi_materialidad')
    return vio?.fecha ? { fecha: vio.fecha } : null;
  if (!DE_UN_PAPEL.includes(tipo)) return null;
  const corrida = vio?.corrida ? String(vio.corrida).slice(0, 120) : null;
  if (tipo !== 'aprobar' && tipo !== 'cambio_papel') return { corrida };
  // La versión que abrió, nunca la más nueva de su copia.
  const entrega = laQueLlego(pedidos, copia, papelId)?.huella ?? vio?.entrega ?? null;
  // También sus pendientes: en su copia de hoy puede haber otro.
  const leidos = tipo === 'aprobar' && vio?.pendientes;
  return { corrida, entrega, ...(leidos && { pendientes: textos(leidos) }) };
}
