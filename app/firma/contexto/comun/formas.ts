// Cómo se escriben las cifras de un indicador y cómo se acomodan las frases que manda el programa.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';

export type Forma = 'pct' | 'dias' | 'veces' | 'pesos';

const entero = (valor: number) =>
  Math.round(valor).toLocaleString('es-MX', { maximumFractionDigits: 0 });
export const esNumero = (valor: unknown): valor is number =>
  typeof valor === 'number' && Number.isFinite(valor);

export function forma(valor: unknown, como: unknown): string {
  if (!esNumero(valor)) return 'sin dato';
  if (como === 'pct') return `${(valor * 100).toFixed(1).replace(/\.0$/, '')} %`;
  if (como === 'dias') return plural(Math.round(valor), 'día', 'días');
  return como === 'veces' ? `${valor.toFixed(1)} veces` : `$${entero(valor)}`;
}

/** Con un decimal más, para las que de otra manera se leerían iguales. */
export function formaFina(valor: unknown, como: unknown): string {
  if (!esNumero(valor)) return forma(valor, como);
  if (como === 'pct') return `${(valor * 100).toFixed(2)} %`;
  if (como === 'dias') return `${valor.toFixed(1)} días`;
  return como === 'veces' ? `${valor.toFixed(2)} veces` : forma(valor, como);
}

/** La unidad va una vez, al final; el signo de por ciento y el de pesos, en las dos. */
export const rangoFino = (desde: unknown, hasta: unknown, como: unknown): string =>
  `de ${formaFina(desde, como).replace(/ (?:días|veces)$/, '')} a ${formaFina(hasta, como)}`;

/** “Arriba de lo típico: que el analítico…” son dos frases, si lo de antes no es una cita. */
export function enDosFrases(lectura: string): string {
  const corte = lectura.indexOf(':');
  const [antes, despues] = [lectura.slice(0, corte), lectura.slice(corte + 1)];
  if (corte < 0 || /[“”]/.test(antes) || !/^ \p{Ll}/u.test(despues)) return conPunto(lectura);
  return conPunto(`${antes}. ${despues[1]!.toUpperCase()}${despues.slice(2)}`);
}

/** Sin saber qué cifras son, lo que dice su lectura. */
export const loQueFalta = (falta: string, lectura: string): string =>
  conPunto(falta ? `La cifra de la empresa (${falta})` : lectura);

/** Va entre paréntesis: con dos puntos se leería como una lista. */
export const deDondeSale = (de: string): string =>
  de.replace(/^(de la nómina timbrada|de las cifras de la empresa): /, '$1, ');
