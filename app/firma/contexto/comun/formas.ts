// Cómo se escriben las cifras de un indicador y cómo se acomodan las frases que manda el programa.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';

/** Redondeada como en los textos del programa: 0.145 × 100 es 14.5, aunque en la máquina sea un poco menos. */
const con = (valor: number, decimales: number) =>
  Number(valor.toPrecision(15)).toLocaleString('es-MX', {
    minimumFractionDigits: decimales,
    maximumFractionDigits: decimales,
    // Nada no es «-0».
    signDisplay: 'negative',
  });
export const esNumero = (valor: unknown): valor is number =>
  typeof valor === 'number' && Number.isFinite(valor);

export function forma(valor: unknown, como: unknown): string {
  if (!esNumero(valor)) return 'sin dato';
  if (como === 'pct') return `${con(valor * 100, 1).replace(/\.0$/, '')} %`;
  if (como === 'dias') return plural(Math.round(valor), 'día', 'días');
  return como === 'veces' ? `${con(valor, 1)} veces` : `$${con(valor, 0)}`;
}

/** Con un decimal más, para las que de otra manera se leerían iguales. */
export function formaFina(valor: unknown, como: unknown): string {
  if (!esNumero(valor)) return forma(valor, como);
  if (como === 'pct') return `${con(valor * 100, 2)} %`;
  if (como === 'dias') return `${con(valor, 1)} días`;
  return como === 'veces' ? `${con(valor, 2)} veces` : forma(valor, como);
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
