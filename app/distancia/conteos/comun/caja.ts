// Lo que hay en una caja: sus billetes y monedas, y lo que suma.
import { deCentavos, dinero, enCentavos } from './cifras.ts';
import type { CajaEscrita } from './puente.ts';

/** La moneda de $20 se cuenta junto con su billete. */
export const DENOMINACIONES = {
  billetes: ['1000', '500', '200', '100', '50', '20'],
  monedas: ['10', '5', '2', '1', '0.50'],
} as const;

/** Los vales que caben en un arqueo, y otros tantos comprobantes. */
export const PAPELITOS = 200;

const MAX_PIEZAS = 1_000_000;

/** «$1,000», «$0.50». */
export const nombreDe = (denominacion: unknown): string => dinero(denominacion).replace('.00', '');

/** Las piezas de una denominación, o null si no es un número entero de ellas. */
export function piezas(escritas: unknown): number | null {
  const cuantas = Number(escritas);
  return Number.isInteger(cuantas) && cuantas >= 0 && cuantas <= MAX_PIEZAS ? cuantas : null;
}

export interface SumaDeCaja {
  efectivo: string;
  vales: string;
  comprobantes: string;
  total: string;
}

/** Lo escrito, sumado al centavo; lo que no se entiende no suma. */
export function sumaArqueo(caja: Omit<CajaEscrita, 'nota'>): SumaDeCaja {
  let efectivo = 0n;
  for (const clase of ['billetes', 'monedas'] as const)
    for (const valor of DENOMINACIONES[clase])
      efectivo += enCentavos(valor) * BigInt(piezas(caja[clase][valor] ?? 0) ?? 0);
  const sumar = (papeles: CajaEscrita['vales']) =>
    papeles.reduce((suma, { importe }) => suma + enCentavos(importe), 0n);
  const [vales, comprobantes] = [sumar(caja.vales), sumar(caja.comprobantes)];
  return {
    efectivo: deCentavos(efectivo),
    vales: deCentavos(vales),
    comprobantes: deCentavos(comprobantes),
    total: deCentavos(efectivo + vales + comprobantes),
  };
}
