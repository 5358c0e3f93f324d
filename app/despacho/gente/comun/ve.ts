// Qué auditorías ve una persona y por qué, en una frase.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';

/** Cada razón, para una auditoría y para varias. */
export const POR_QUE_VE = {
  encargado: ['que lleva como encargado', 'que lleva como encargado'],
  firma: ['que firma', 'que firma'],
  revision: ['de su revisión de calidad', 'de su revisión de calidad'],
  lleva: ['que lleva en su compu', 'que lleva en su compu'],
  reparto: ['que repartió', 'que repartió'],
  papel: ['en la que le toca un papel', 'en las que le toca un papel'],
  equipo: ['de su equipo', 'de sus equipos'],
  inspeccion: ['que inspecciona', 'que inspecciona'],
  sin_socio: ['que nadie firma todavía', 'que nadie firma todavía'],
} as const;

const NINGUNA = 'Todavía no ve ninguna auditoría: ';

type LoQueVe = Readonly<Record<string, unknown>> | null | undefined;

/**
 * Anything that isn't a number, a missing reason included, counts as zero, so an odd value from
 * the cloud can't spoil the sum.
 */
const numero = (valor: unknown): number => (typeof valor === 'number' ? valor : 0);

/**
 * Adds up the counts of all reasons; null or undefined gives 0.
 */
export const cuantasVe = (ve: LoQueVe): number =>
  Object.values(ve ?? {}).reduce<number>((suma, valor) => suma + numero(valor), 0);

interface DeQuien {
  copiaApagada?: boolean;
  /** De alguien más sí se sabe, aunque la copia esté apagada. */
  salen?: boolean;
  /** Un auxiliar no puede ser de un equipo. */
  auxiliar?: boolean;
}

export function textoVe(
  ve: LoQueVe,
  { copiaApagada = false, salen = false, auxiliar = false }: DeQuien = {},
): string | null {
  // No data gives null, so nothing is said; an empty object does go on and gets the sentence for
  // zero audits.
  if (!ve) return null;
  const cuantas = (razon: string) => numero(ve[razon]);
  const total = cuantasVe(ve);
  const auditorias = plural(total, 'auditoría', 'auditorías');
  if (total === 0) {
    // A copy that is switched off explains the zero only if nobody else's audits come out either;
    // with `salen`, the zero belongs to this person.
    if (copiaApagada && !salen)
      return `${NINGUNA}la copia para el socio está apagada y, sin ella, aquí no sale lo que firma, lleva o reparte. Lo ve en cuanto se prenda.`;
    const porque = `${NINGUNA}ninguna copia del despacho dice que la firme, la lleve o la reparta.`;
    return auxiliar
      ? porque
      : `${porque} Si le toca alguna, súmala a un equipo en “Quién ve qué auditoría”.`;
  }
  // Holds when the other reasons add nothing. It must come after the zero case: with 0 equal to 0,
  // someone who sees nothing would be told they see everything.
  if (cuantas('todas') === total)
    return `Ve todas las auditorías del despacho, como socio: ${auditorias}${copiaApagada ? '' : ' con copia'}.`;
  // Phrases follow the order of `POR_QUE_VE`, not the cloud's. With `{ lleva: 2, firma: 1 }` the
  // total is 3 and the phrases are “1 que firma” and “2 que lleva en su compu”.
  const razones = Object.entries(POR_QUE_VE).flatMap(([razon, [una, varias]]) => {
    const suyas = cuantas(razon);
    return suyas > 0 ? `${suyas} ${suyas === 1 ? una : varias}` : [];
  });
  return `Ve ${auditorias}: ${enumerar(razones)}.`;
}
