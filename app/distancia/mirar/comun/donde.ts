// Una copia puede juntar las de varias compus: cada papel está en la suya, que no siempre es la de la copia abierta.
import type { SoloVer } from '../../../cimientos/panel/comun/copia.ts';

export const comoSeAplica = (quien: string, enLinea: boolean): string =>
  enLinea ? `${quien} la aplica en cuanto la reciba` : `se aplica cuando se prenda ${quien}`;

/** La copia, como se dice de lo que está en esa compu: quién lo tiene y si está prendida. */
export function conSuCompu(copia: Partial<SoloVer> | null, compu?: string): Partial<SoloVer> {
  const otra = copia?.compus?.find(una => una.compu === compu && !una.actual);
  if (!otra) return copia ?? {};
  const { quitada: _, ...suya } = copia ?? {};
  const { enLinea, quien, quitada } = otra;
  const deEsa = { enLinea, quien, ...(quitada && { quitada }) };
  return { ...suya, ...deEsa, enLineaTexto: comoSeAplica(quien, enLinea) };
}
