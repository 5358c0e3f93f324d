// Una cantidad en pesos, como se dice: «$850,000», «$4.25 millones».

const cifras = new Intl.NumberFormat('es-MX', { maximumFractionDigits: 2 });

/** Vacío si no es una cantidad. */
export function dinero(pesos: unknown): string {
  if (typeof pesos !== 'number' || !(pesos >= 0)) return '';
  if (pesos < 1_000_000) return `$${cifras.format(Math.round(pesos))}`;
  const millones = Math.round(pesos / 10_000) / 100;
  return millones === 1 ? '$1 millón' : `$${cifras.format(millones)} millones`;
}

/** La que alguien decide se lee completa: en millones, sólo si así no pierde nada. */
export const dineroCompleto = (pesos: number): string =>
  pesos % 10_000 === 0 ? dinero(pesos) : `$${cifras.format(Math.round(pesos))}`;
