// Lo que dicen los tres bloques arriba de sus renglones, con lo que gasta cada revisión.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import { porcentaje } from '../../../cimientos/preguntas/comun/costo.ts';
import type { CostEstimate, Gasto } from '../../../cimientos/preguntas/comun/registros.ts';
import { conMayuscula, conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';

interface LoQueGasta {
  /** Lo medido en esta auditoría. */
  medido?: { max?: Gasto | null };
  referencia?: { max?: Gasto | null };
  porUso?: boolean;
}

/** De cuántas veces lo de un papel a fondo; null si no se sabe. */
export function lleva(
  veces: number | null | undefined,
  tablero: LoQueGasta | null | undefined,
): CostEstimate | null {
  const de = (cual?: { max?: Gasto | null }) => cual?.max?.semanal?.pct || 0;
  const base = de(tablero?.medido) > 0 ? de(tablero?.medido) : de(tablero?.referencia);
  if (tablero?.porUso || !veces || veces <= 0 || base <= 0) return null;
  const pct = veces * base;
  return {
    texto: `${conMayuscula(porcentaje(pct))} de tu semana, aproximado`,
    medido: false,
    aprox: true,
    pct,
    cinco: null,
  };
}

const gasta = (cual: string, cuesta: CostEstimate | null) =>
  cuesta ? ` ${cual} gasta ${conMinuscula(cuesta.texto)}.` : '';

export const notaLector = (cuesta: CostEstimate | null): string =>
  `Un asistente que no hizo el papel lo lee sin abrir sus fuentes. Lee los que cubren un riesgo significativo y los que alguien pide.${gasta('Cada lectura', cuesta)}`;

export const notaAbogado = (cuesta: CostEstimate | null): string =>
  `Un asistente busca evidencia en contra de las conclusiones importantes, las de un riesgo significativo o de un área de juicio.${gasta('Cada una', cuesta)}`;

/** `sinComo`: a cuántos les falta decir qué los confirmaría. */
export const notaSupuestos = (abiertos: number, sinComo: number): string =>
  abiertos === 0
    ? 'Todos los supuestos ya se confirmaron o se descartaron.'
    : `${plural(abiertos, 'supuesto sigue', 'supuestos siguen')} sin confirmar: un supuesto no es evidencia.${sinComo > 0 ? '' : ' Cada uno dice qué lo confirmaría.'}`;
