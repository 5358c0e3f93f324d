// Lo que lleva un papel: cuánto tarda y qué parte gasta de la semana de Claude. Nunca en dinero, y
// nunca inventado: lo que no se ha medido lo dice.
import { conComas } from '../../texto/comun/cifras.ts';
import type { CostEstimate, FuentesAproximadas, Gasto, PapelDelTablero } from './registros.ts';

export const SIN_MEDIR = 'Sin medir';

export const conMayuscula = (texto: string): string =>
  texto.charAt(0).toUpperCase() + texto.slice(1);

export const cifra = (n: unknown): number | null =>
  typeof n === 'number' && Number.isFinite(n) ? n : null;
const semanalDe = (gasto?: Gasto | null) => cifra(gasto?.semanal?.pct);
const cincoDe = (gasto?: Gasto | null) => cifra(gasto?.cinco?.pct);

/** Una parte del límite en palabras: «unos 1.75 %». */
export function porcentaje(pct: unknown): string {
  const puntos = cifra(pct);
  if (puntos === null || puntos < 0) return '';
  const finura = puntos < 2 ? 4 : puntos < 10 ? 2 : 1;
  const redondo = Math.round(puntos * finura) / finura;
  return redondo > 0 ? `unos ${conComas(redondo)} %` : 'menos de 0.25 %';
}

/** Lo mismo donde la frase ya dice que es aproximado: «1.75 %». */
export const sinUnos = (texto: string): string => texto.replace(/^unos /, '');

const minutosEnPalabras = (minutos: number) =>
  minutos < 1 ? 'menos de un minuto' : `unos ${conComas(Math.round(minutos))} min`;

/** Lo medido de un papel en esta auditoría. */
export interface Medido {
  esfuerzo: string | null;
  minutos: number | null;
  pct: number | null;
  cinco: number | null;
}

const juntar = (tiempo: string | null, gasto: string | null) =>
  `${tiempo === null ? 'Lo que tarda, sin medir' : conMayuscula(tiempo)} · ${gasto ?? 'lo que gasta, sin medir'}`;

const sinCifras = (aprox: boolean): CostEstimate => ({
  texto: SIN_MEDIR,
  medido: false,
  aprox,
  pct: null,
  cinco: null,
});

export function cuantoLleva(
  papel?: PapelDelTablero | null,
  medido: Record<string, Gasto> = {},
  fuentes: FuentesAproximadas | null = null,
): CostEstimate {
  const esfuerzo = papel?.esfuerzo || null;
  const suyo = esfuerzo ? papel?.gasto?.[esfuerzo] : null;
  const deTodos = esfuerzo ? medido[esfuerzo] : null;
  const minutos = esfuerzo ? cifra(papel?.minutos?.[esfuerzo]) : null;
  const pct = semanalDe(suyo) ?? semanalDe(deTodos);
  const cinco = cincoDe(suyo) ?? cincoDe(deTodos);

  if (fuentes && (minutos === null || pct === null))
    return aproximado({ esfuerzo, minutos, pct, cinco }, fuentes);
  if (minutos === null && pct === null) return sinCifras(false);
  return {
    texto: juntar(
      minutos === null ? null : minutosEnPalabras(minutos),
      pct === null ? null : `${porcentaje(pct)} de tu semana`,
    ),
    medido: true,
    aprox: false,
    pct,
    cinco,
  };
}

/** Completa lo que falta por medir con las otras auditorías del despacho o con la referencia. */
export function aproximado(medido: Medido, fuentes: FuentesAproximadas): CostEstimate {
  const { despacho, referencia } = fuentes;
  // Un papel que aquí no ha corrido va a fondo.
  const esfuerzo = medido.esfuerzo ?? 'max';

  const minutos =
    medido.minutos === null
      ? (cifra(despacho?.minutos?.[esfuerzo]) ?? cifra(referencia?.minutos?.[esfuerzo]))
      : null;
  const delDespacho = despacho?.gasto?.[esfuerzo];
  const deReferencia = esfuerzo === 'medium' ? referencia?.medium : referencia?.max;
  const gasto = semanalDe(delDespacho) === null ? deReferencia : delDespacho;
  const pct = medido.pct === null ? semanalDe(gasto) : null;

  const hayMedido = medido.minutos !== null || medido.pct !== null;
  if (!hayMedido && minutos === null && pct === null) return sinCifras(true);

  const tiempoAprox = minutos === null ? null : sinUnos(minutosEnPalabras(minutos));
  const gastoAprox = pct === null ? null : `${sinUnos(porcentaje(pct))} de tu semana`;
  let texto: string;
  if (tiempoAprox && gastoAprox) {
    texto = `Aprox. ${tiempoAprox} · ${gastoAprox}`;
  } else {
    const tiempo = medido.minutos === null ? null : minutosEnPalabras(medido.minutos);
    const parte = medido.pct === null ? null : `${porcentaje(medido.pct)} de tu semana`;
    texto = juntar(
      tiempoAprox ? `${tiempoAprox} (aprox.)` : tiempo,
      gastoAprox ? `aprox. ${gastoAprox}` : parte,
    );
  }
  return {
    texto,
    medido: hayMedido,
    aprox: true,
    pct: medido.pct ?? pct,
    cinco: medido.cinco ?? (pct === null ? null : cincoDe(gasto)),
  };
}

/** Lo que gasta «Revisar lo nuevo», de las veces que se ha medido en esta auditoría. */
export function llevaDeRevisar(rutinaGasto?: { pct?: number | null } | null): CostEstimate | null {
  const pct = cifra(rutinaGasto?.pct);
  if (pct === null || pct < 0) return null;
  // El medidor cuenta puntos enteros: un 0 o un 1 no dicen más que esto.
  const parte =
    pct < 1 ? 'Menos de 1 %' : pct < 1.5 ? 'Cerca de 1 %' : conMayuscula(porcentaje(pct));
  return {
    texto: `${parte} de tu semana, de lo medido en esta auditoría; los papeles que corra gastan aparte`,
    medido: true,
    aprox: false,
    pct,
    cinco: null,
  };
}
