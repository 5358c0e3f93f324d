// Un arqueo de caja, en palabras.

import { nombreDe } from './caja.ts';
import { cantidad, conSigno, deCentavos, dinero, enCentavos } from './cifras.ts';
import { ESTADOS } from './palabras.ts';
import type { ArqueoPintado } from './pintado.ts';
import type { CashCount, CashDifference, CashTally, EstadoDeConteo } from './registros.ts';

/** Desde $50 sólo hay billetes; de $20 hay de los dos. */
function queSon(valor: number): string {
  if (valor >= 50) return 'Billetes';
  return valor >= 20 ? 'Billetes y monedas' : 'Monedas';
}

const piezasDe = ({ denominaciones }: CashTally): ArqueoPintado['piezas'] =>
  Object.entries(denominaciones ?? {})
    .filter(([valor, cuantas]) => Number(valor) > 0 && /^\d+$/.test(cuantas) && Number(cuantas) > 0)
    .sort(([uno], [otro]) => Number(otro) - Number(uno))
    .map(([valor, cuantas]) => ({
      que: `${queSon(Number(valor))} de ${nombreDe(valor)}`,
      cuantas: cantidad(cuantas),
      importe: dinero(deCentavos(enCentavos(valor) * BigInt(cuantas))),
    }));

const papeles = (lista: CashTally['vales'] | undefined): CashTally['vales'] =>
  (lista ?? []).map(({ concepto, importe }) => ({ concepto, importe: dinero(importe) }));

export function arqueoEnPalabras(
  { saldo, contado }: CashCount,
  difiere: CashDifference | null | undefined,
): ArqueoPintado {
  const estado = ((): EstadoDeConteo => {
    if (!contado || difiere?.estado === 'por_contar') return 'por_contar';
    const cuadra = !/[1-9]/.test(difiere?.diferencia ?? '') && difiere?.estado !== 'diferencia';
    return cuadra ? 'igual' : 'diferencia';
  })();
  const { tono, chip } = ESTADOS[estado];
  return {
    saldo: dinero(difiere?.saldo ?? saldo),
    contado: contado !== null && contado !== undefined,
    piezas: contado ? piezasDe(contado) : [],
    vales: papeles(contado?.vales),
    comprobantes: papeles(contado?.comprobantes),
    efectivo: dinero(difiere?.efectivo),
    totalVales: dinero(difiere?.vales),
    totalComprobantes: dinero(difiere?.comprobantes),
    total: dinero(difiere?.total),
    diferencia: contado ? conSigno(difiere?.diferencia, true) : null,
    tono,
    chip: estado === 'igual' ? 'Cuadra' : chip,
    nota: contado?.nota ?? '',
    conto: contado ?? null,
  };
}
