/**
 * Lo que se prendió y lo que se apagó, sobre lo que hay ahora: lo que alguien más cambió mientras tanto se queda.
 *
 *   conLoQueCambio(['norte', 'sur'], { habia: ['norte'], queda: ['este'] });   // ['sur', 'este']
 */
export function conLoQueCambio(
  hay: readonly string[],
  { habia, queda }: { habia: readonly string[]; queda: readonly string[] },
): string[] {
  const siguen = hay.filter(una => queda.includes(una) || !habia.includes(una));
  return [...new Set([...siguen, ...queda.filter(una => !habia.includes(una))])];
}
