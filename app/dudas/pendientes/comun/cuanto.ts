// Cuánto vale un pendiente junto a la materialidad: «$4.25 millones si se confirma · pasa la materialidad
// global ($3.9 millones)».
import { dinero } from '../../../cimientos/texto/comun/dinero.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';

export interface Materialidad {
  global: number;
  ejecucion: number;
}

export const varaDe = ({ global, ejecucion }: Materialidad): string =>
  `la global (${dinero(global)}) o la de ejecución (${dinero(ejecucion)})`;

interface LoQueVale {
  monto: unknown;
  /** El que después dijo el asistente, si el otro no es suyo. */
  corregido?: unknown;
  materialidad: string;
  condicional: string;
  /** No pregunta por ninguna cifra. */
  sinCifra: boolean;
}

export function cuanto(
  { monto, corregido, materialidad, condicional, sinCifra }: LoQueVale,
  decidida: Materialidad | null,
): string {
  if (sinCifra && typeof monto !== 'number' && materialidad === 'por_saber') return '';
  const con = (cual: keyof Materialidad) => (decidida ? ` (${dinero(decidida[cual])})` : '');
  const medidas: Record<string, string> = {
    global: `pasa la materialidad global${con('global')}`,
    ejecucion: `pasa la materialidad de ejecución${con('ejecucion')}`,
    menor: 'no pasa la materialidad de ejecución',
    por_saber: 'falta saber cuánto',
  };
  const vale = dinero(monto);
  // Con su monto, lo que no se sabe es contra qué medirlo.
  const sinVara = vale && materialidad === 'por_saber';
  const medida = sinVara
    ? 'falta la materialidad para saber cuánto pesa'
    : (medidas[materialidad] ?? '');
  if (!vale) return conMayuscula(medida);
  const despues = dinero(corregido) && `el asistente después dijo ${dinero(corregido)}`;
  return [`${vale}${condicional ? ' si se confirma' : ''}`, despues, medida]
    .filter(Boolean)
    .join(' · ');
}
