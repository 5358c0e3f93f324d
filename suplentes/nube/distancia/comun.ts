// Lo que comparten las copias, las decisiones y lo demás que pasa de una compu a otra.
import type { Compu, Despacho } from '../datos.ts';
import { sigueEntrando } from '../despacho/papel.ts';

/** Avisa cada 3 minutos: con dos avisos perdidos, está apagada. */
const EN_LINEA = 7 * 60_000;

/** De qué llave son las copias. */
export const epocaDe = ({ epoca = 1 }: Pick<Despacho, 'epoca'>): number => epoca;

export const enLinea = (compu: Compu | undefined, ahora: number): boolean =>
  compu !== undefined && !compu.quitada && Date.parse(compu.vista) > ahora - EN_LINEA;

/** A la compu que lleva esa auditoría se le quitó: ya no le llega lo que se le mande. */
export function sinAcceso(despacho: Despacho, compu: string): boolean {
  const suya = despacho.compus[compu];
  return suya !== undefined && !sigueEntrando(despacho, suya);
}
